import { safeFileName } from '../../app/fileNames.ts'
import { isObject, RecordReader } from '../../app/recordReader.ts'
import { type Text, tr } from '../../app/texts.ts'
import {
  type CodeTemplate,
  codeTemplateFromJson,
  codeTemplates,
  newCodeTemplate,
  templateDisplayName,
} from './codeTemplates.ts'

/** A template as a file for other devices, with the words for the share sheet. */
export interface TemplateFile {
  fileName: string
  content: string
  mimeType: string
  subject: Text
  text: Text
}

export function codeTemplateFile(template: CodeTemplate): TemplateFile {
  const name = templateDisplayName(template)
  const count = template.entries.length
  return {
    fileName: `quickcode_${safeFileName(name, 'template')}.json`,
    content: JSON.stringify(template, null, 2),
    mimeType: 'application/json',
    subject: tr(`Quick Code template — ${name}`, `قالب کد سریع — ${name}`),
    text: tr(`Quick Code template "${name}" — ${count} code(s).`, `قالب کد سریع «${name}» — ${count} کد.`),
  }
}

/** Reads an exchange file; throws with the reason when it holds no template. */
export function readCodeTemplateFile(content: string): CodeTemplate {
  const json: unknown = JSON.parse(content)
  if (!isObject(json)) throw new TypeError('Top-level JSON is not an object')
  const template = codeTemplateFromJson(new RecordReader(json))
  if (template.name.trim() === '') throw new TypeError('Template name is missing')
  return template
}

export function isTemplateNameTaken(name: string): boolean {
  return codeTemplates.records.some((known) => known.name.trim() === name.trim())
}

/** The name itself while it is free, else "Roads (2)" and so on. */
function uniqueTemplateCopyName(name: string): string {
  if (!isTemplateNameTaken(name)) return name
  for (let number = 2; ; number++) {
    const copy = `${name} (${number})`
    if (!isTemplateNameTaken(copy)) return copy
  }
}

/** Adds a template that was read from a file and makes it the active one; a taken name gets a number. */
export async function importCodeTemplate(read: CodeTemplate): Promise<CodeTemplate> {
  const template = newCodeTemplate(uniqueTemplateCopyName(read.name), read.entries)
  await codeTemplates.upsert(template, true)
  return template
}
