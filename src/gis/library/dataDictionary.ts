/*
 * Turns layers into one XML text, from the document through each layer down to each field. Kinds,
 * limits and default modes are written as numbers, partly from a table here and partly from
 * positions in the lists of the layers module, so reordering those lists changes the files
 * written.
 */
import { type XmlElement, xmlDocument } from '../../app/xmlText.ts'
import {
  type AttributeFieldDef,
  type GisFieldType,
  type GisLayer,
  gisDefaultValues,
  gisFeatureTypes,
  gisInputLimits,
} from '../layers.ts'

/** The numbers that the format has for kinds of input; there is no 5. */
const fieldTypeCodes: Record<GisFieldType, number> = {
  integer: 0,
  decimal: 1,
  text: 2,
  dropdown: 3,
  checkbox: 4,
  date: 6,
  time: 7,
  file: 8,
}

/** The layers as a GDD data dictionary, which other field programs read. */
export function dataDictionaryText(layers: readonly GisLayer[]): string {
  return xmlDocument({
    name: 'GDD',
    content: [
      { name: 'HEAD', content: [{ name: 'Ver', content: '1.0.1.1' }] },
      { name: 'Entitys', content: layers.map(layerElement) },
    ],
  })
}

function layerElement({ name, note, type, color, fields, label1, label2 }: GisLayer): XmlElement {
  // Field ids are not written, so a label points at its field by position from 0: the second field
  // gives "1". No label gives "-1".
  const placeOf = (label: string) => String(label === '' ? -1 : fields.findIndex(({ id }) => id === label))
  return {
    name: 'Entity',
    content: [
      { name: 'Name', content: name },
      { name: 'Note', content: note },
      { name: 'Type', content: String(gisFeatureTypes.indexOf(type)) },
      // The colour is a signed number of 32 bits.
      { name: 'Style', attributes: { Type: '0', Index: '0', Size: '0', RGB: String(color | 0) } },
      { name: 'Label', attributes: { Label1: placeOf(label1), Label2: placeOf(label2) } },
      { name: 'Atts', content: fields.map(fieldElement) },
    ],
  }
}

function fieldElement(field: AttributeFieldDef): XmlElement {
  // The parts whose names begin with Orv are written only when the field uses them, so a plain
  // field has none of them.
  const { options, auto_value } = field
  return {
    name: 'Att',
    content: [
      { name: 'Name', content: field.name },
      { name: 'Note', content: field.remark },
      { name: 'En', content: String(gisInputLimits.indexOf(field.input_limit)) },
      { name: 'Type', content: String(fieldTypeCodes[field.type]) },
      {
        name: 'Default',
        attributes: {
          Type: String(gisDefaultValues.indexOf(field.default_mode)),
          Value: field.default_value,
          ...(auto_value !== 'none' && { OrvAuto: auto_value }),
        },
      },
      { name: 'Length', content: String(field.text_length) },
      { name: 'Step', content: String(field.step) },
      ...(field.scan_code ? [{ name: 'OrvScan', content: '1' }] : []),
      ...(options.length > 0
        ? [{ name: 'OrvOptions', content: options.map((option) => ({ name: 'Option', content: option })) }]
        : []),
    ],
  }
}
