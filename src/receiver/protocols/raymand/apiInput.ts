import { create, type MessageInitShape, toBinary } from '@bufbuild/protobuf'
import { refuse } from './commandArguments.ts'
import { LONGEST_PAYLOAD, raymandFrame } from './frames.ts'
import { ApiInputSchema } from './raymand_pb.ts'

/** A message to the receiver, as far as it is filled in. */
export type ApiInputInit = MessageInitShape<typeof ApiInputSchema>

export function encodeInput(input: ApiInputInit): Uint8Array {
  const payload = toBinary(ApiInputSchema, create(ApiInputSchema, input))
  return payload.length > LONGEST_PAYLOAD ? refuse() : raymandFrame(payload)
}
