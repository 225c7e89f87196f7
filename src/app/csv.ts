/**
 * A value as one field of a comma-separated line: quoted where it holds a comma, a quote or a line break, or
 * begins with "#", since a line that does is a comment to many readers.
 */
export function csvField(text: string): string {
  return /^#|[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text
}

/**
 * The lines of a delimited text, each cut into its fields; blank lines stay as one empty field. A quoted field
 * may hold delimiters and line breaks. A quote that is never closed is an ordinary character (5" pipe), so
 * that it cannot swallow the lines after it. With `hasComments`, lines that begin with "#" are left out.
 */
export function readCsvLines(text: string, delimiter = ',', hasComments = false): string[][] {
  const separator = delimiter.replace(/[\\\]^-]/, '\\$&')
  const field = new RegExp(
    `(?:"([^"]*(?:""[^"]*)*)"(?=[${separator}\\r\\n]|$)|([^${separator}\\r\\n]*))([${separator}]|\\r\\n|\\r|\\n|$)`,
    'y',
  )
  const comment = /[ \t]*#.*(?:\r\n|\r|\n|$)/y
  const lines: string[][] = []
  let fields: string[] = []
  while (field.lastIndex < text.length || fields.length > 0) {
    comment.lastIndex = field.lastIndex
    if (hasComments && fields.length === 0 && comment.test(text)) {
      field.lastIndex = comment.lastIndex
      continue
    }
    const [, quoted, plain, end] = field.exec(text)!
    fields.push(quoted === undefined ? plain : quoted.replaceAll('""', '"'))
    if (end === delimiter) continue
    lines.push(fields)
    fields = []
  }
  return lines
}
