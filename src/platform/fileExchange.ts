/** How files come from the device to the app and leave the data folder, as far as the browser allows. */

/** Where the engine serves a file of the data folder to this page. */
export function dataFileAddress(path: string): string {
  return `/data/${path.split('/').map(encodeURIComponent).join('/')}`
}

/** An address that saves the file on the device in place of showing it. */
export function downloadAddress(path: string): string {
  return `${dataFileAddress(path)}?download`
}

/** Saves files on the device, where the browser keeps its downloads. */
export function downloadFiles(paths: readonly string[]): void {
  for (const path of paths) {
    const link = document.createElement('a')
    link.href = downloadAddress(path)
    link.download = ''
    link.click()
  }
}

/** Phones can hand files to other apps; most desktop browsers cannot. */
export function canShareFiles(): boolean {
  const sample = new File(['1'], 'points.csv', { type: 'text/csv' })
  return navigator.canShare?.({ files: [sample] }) ?? false
}

/** Opens the device's share sheet. Throws when the browser refuses a file; a user who closes the sheet is no fault. */
export async function shareFiles(
  files: readonly { path: string; mimeType?: string }[],
  words: { title?: string; text?: string } = {},
): Promise<void> {
  const shared = files.map(async ({ path, mimeType }) => {
    const response = await fetch(dataFileAddress(path))
    if (!response.ok) throw new Error(`${path}: ${response.status}`)
    const name = path.slice(path.lastIndexOf('/') + 1)
    return new File([await response.blob()], name, { type: mimeType })
  })
  try {
    await navigator.share({ ...words, files: await Promise.all(shared) })
  } catch (error) {
    if (!(error instanceof DOMException && error.name === 'AbortError')) throw error
  }
}

/** Lets the user choose a file of the device; undefined when they choose none. `accept` as in HTML: ".json". */
export async function pickFile(accept: string): Promise<File | undefined> {
  return (await pickFiles(accept, false))[0]
}

/** The same where several files may be chosen at once; an empty list for none. */
export function pickFiles(accept: string, multiple: boolean): Promise<File[]> {
  return new Promise((resolve) => {
    const input = document.createElement('input')
    input.type = 'file'
    input.accept = accept
    input.multiple = multiple
    input.addEventListener('change', () => resolve([...(input.files ?? [])]))
    input.addEventListener('cancel', () => resolve([]))
    input.click()
  })
}
