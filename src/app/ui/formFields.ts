/** Brings the first field that says what is wrong with it into view, once it says so. */
export function showFirstProblem(form: Element | null): void {
  const marked = '[aria-invalid="true"], [role="alert"]'
  requestAnimationFrame(() => form?.querySelector(marked)?.scrollIntoView({ block: 'center' }))
}

/** The keyboard's action key leads to the next field of the form. */
export function goToNextField(event: {
  key: string
  currentTarget: EventTarget
  preventDefault(): void
}): void {
  const { currentTarget: field, key } = event
  if (key !== 'Enter' || !(field instanceof HTMLInputElement)) return
  event.preventDefault()
  const all = [...(field.form?.elements ?? [])].filter((item) => item instanceof HTMLInputElement)
  all[all.indexOf(field) + 1]?.focus()
}
