import type { DescEnum } from '@bufbuild/protobuf'

/** "PPK_ERROR_NO_SPACE"; a value that the schema doesn't know is its number. */
export function enumName(schema: DescEnum, value: number): string {
  return schema.value[value]?.name ?? String(value)
}
