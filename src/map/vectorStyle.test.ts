/*
 * Pins down how a symbol layer's label is rewritten for a language: a lone name token or a name
 * lookup, even nested in a format, becomes a coalesce with the Persian name first, while other
 * fields stay as they are.
 */
import type { LayerSpecification } from 'maplibre-gl'
import { expect, test } from 'vitest'
import { localiseStyleLabels } from './vectorStyle.ts'

const inPersian = (key: string) => ['coalesce', ['get', 'name:fa'], ['get', key]]

test.each([
  ['{name}', inPersian('name')],
  ['{name:en}', inPersian('name:en')],
  [['get', 'name'], inPersian('name')],
  ['{ref}', '{ref}'],
  ['{name:latin} {name:nonlatin}', '{name:latin} {name:nonlatin}'],
  [
    ['get', 'ref'],
    ['get', 'ref'],
  ],
  [
    ['format', ['get', 'name'], { 'font-scale': 0.8 }],
    ['format', inPersian('name'), { 'font-scale': 0.8 }],
  ],
])('the label %j looks for the Persian name first', (field, expected) => {
  const layer = { id: 'places', type: 'symbol', source: 's', layout: { 'text-field': field } }
  const [localised] = localiseStyleLabels([layer as LayerSpecification], 'fa')
  expect(localised.layout).toEqual({ 'text-field': expected })
  // The rewriting must answer a copy and leave the caller's layer as it was.
  expect(layer.layout['text-field']).toBe(field)
})
