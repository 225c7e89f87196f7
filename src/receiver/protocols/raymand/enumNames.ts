import type { DescEnum } from '@bufbuild/protobuf'

/** "PPK_ERROR_NO_SPACE"; a value that the schema doesn't know is its number. */
export function enumName(schema: DescEnum, value: number): string {
  return schema.value[value]?.name ?? String(value)
}

/** "CONNECTED" of CONNECTION_STATE_CONNECTED; undefined for a value that the schema doesn't know. */
export function shortEnumName(schema: DescEnum, value: number): string | undefined {
  return schema.value[value]?.name.slice(schema.sharedPrefix?.length)
}
