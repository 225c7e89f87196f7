let current = new AbortController()
current.abort()

/** Lasts from the moment when a receiver is connected until it is gone; aborted while there is none. */
export function receiverSession(): AbortSignal {
  return current.signal
}

/** Ends the session before, if any: whatever was started for it stops by its signal. */
export function beginReceiverSession(): AbortSignal {
  current.abort()
  current = new AbortController()
  return current.signal
}

export function endReceiverSession(): void {
  current.abort()
}
