/** A text between two tags, without the characters that no XML file may hold. */
export function xmlText(text: string): string {
  return text
    .replace(/[\x00-\x08\x0b\x0c\x0e-\x1f\ufffe\uffff]/g, '')
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
}

/** A text between the double quotes of an attribute, where readers take a line break for a blank. */
function xmlAttributeText(text: string): string {
  return xmlText(text)
    .replaceAll('"', '&quot;')
    .replace(/[\t\n\r]/g, (blank) => `&#${blank.charCodeAt(0)};`)
}

export interface XmlElement {
  name: string
  attributes?: Record<string, string>
  content?: string | readonly XmlElement[]
}

/** A document of elements, each on its own line below its parent. */
export function xmlDocument(root: XmlElement): string {
  return `<?xml version="1.0" encoding="utf-8"?>\n${elementText(root, '')}\n`
}

function elementText({ name, attributes = {}, content = '' }: XmlElement, indent: string): string {
  const pairs = Object.entries(attributes).map(([key, value]) => ` ${key}="${xmlAttributeText(value)}"`)
  const start = `${indent}<${name}${pairs.join('')}`
  if (content.length === 0) return `${start}/>`
  if (typeof content === 'string') return `${start}>${xmlText(content)}</${name}>`
  const lines = content.map((element) => `${elementText(element, `${indent}  `)}\n`)
  return `${start}>\n${lines.join('')}${indent}</${name}>`
}
