import type { Text } from '../app/texts.ts'
import { antennaAwaited, antennaAwaitedText } from '../receiver/link/antennaOffsets.ts'
import { noReceiverText, receiverConnected } from '../receiver/link/receiver.ts'

/** Why the receiver sends no epochs that count; undefined when it should. */
export function receiverObstacle(): Text | undefined {
  if (!receiverConnected.value) return noReceiverText
  return antennaAwaited.value ? antennaAwaitedText : undefined
}

/** Calls back whenever that may have changed; answers the function that ends it. */
export function watchReceiverObstacle(listener: () => void): () => void {
  const stops = [receiverConnected.addListener(listener), antennaAwaited.addListener(listener)]
  return () => {
    for (const stop of stops) stop()
  }
}
