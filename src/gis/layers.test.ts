/*
 * Checks how stored layer JSON becomes typed records, and that a feature's values follow a field
 * through its renames.
 */
import { expect, test } from 'vitest'
import { RecordReader } from '../app/recordReader.ts'
import { attributeValue, isFieldNameTaken, renamedField, withAttributeValues } from './attributeValues.ts'
import { gisLayerFromJson } from './layers.ts'

const read = (json: Record<string, unknown>) => gisLayerFromJson(new RecordReader(json))

test('layers are read in the words of other versions, and written in our own', () => {
  const field = {
    type: 'Photo',
    input_limit: 'MANDATORY',
    default_mode: 'lastUsed',
    auto_value: 'Northing',
    scan_code: 'true',
    step: 2.9,
    options: [1, null, 'x'],
  }
  // The 7 is no object and is dropped, which leaves two fields; the second "f" repeats an id and
  // gets a new one.
  const { fields, ...layer } = read({ type: 'AREA', fields: [7, { id: 'f' }, { ...field, id: 'f' }] })
  expect(layer).toMatchObject({ type: 'polygon', color: 0xff1e88e5, name: '' })
  expect(layer.updated_at).toBe(layer.created_at)
  expect(fields).toHaveLength(2)
  expect(fields[1].id).not.toBe('f')
  // Words are matched without regard to case, but auto_value is not, so "Northing" ends as "none".
  // The text "true" is not the boolean, and 2.9 loses its fraction.
  expect(JSON.parse(JSON.stringify(fields[1]))).toEqual({
    id: fields[1].id,
    name: '',
    remark: '',
    type: 'file',
    options: ['1', '', 'x'],
    scan_code: false,
    input_limit: 'required',
    text_length: 50,
    default_mode: 'last',
    default_value: '',
    step: 2,
    auto_value: 'none',
  })
  expect(() => read({ fields: 'x' })).toThrow()
})

test('a renamed field keeps its values, also when it gets its old name again', () => {
  const layer = read({
    fields: [
      { id: 'd', name: 'Depth' },
      { id: 'm', name: 'Material' },
    ],
  })
  const stored = { Depth: '1.2', Material: 'PE', Foreign: 'stays' }
  const deep = renamedField(layer.fields[0], 'Tiefe')
  expect(attributeValue(stored, deep)).toBe('1.2')
  expect(isFieldNameTaken({ fields: [deep, layer.fields[1]] }, 'm', 'Depth')).toBe(true)
  // Writing moves the value from "Depth" to "Tiefe"; keys that belong to no given field stay.
  const edited = withAttributeValues(stored, { fields: [deep] }, new Map([['d', '1.4']]))
  expect(edited).toEqual({ Tiefe: '1.4', Material: 'PE', Foreign: 'stays' })
  const again = renamedField(deep, 'Depth')
  // The name in use again leaves the earlier names.
  expect(again.earlier_names).toEqual(['Tiefe'])
  expect(attributeValue(edited, again)).toBe('1.4')
})
