/**
 * The text of a file: UTF-8 where the bytes are valid UTF-8, else the encoding that the file names, else
 * Windows-1256, in which older programs write Persian.
 */
function decodeTextFile(bytes: Uint8Array, namedEncoding = 'windows-1256'): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    return new TextDecoder(namedEncoding).decode(bytes)
  }
}

export async function readPickedFileAsText(file: Blob): Promise<string> {
  return decodeTextFile(new Uint8Array(await file.arrayBuffer()))
}
