/**
 * Where a text field was left, the browser keeps the cursor, and looks for a place for it in every
 * frame from then on: milliseconds on a phone, most of them when the field is gone.
 */
export function forgetCursor(): void {
  if (!document.activeElement?.matches('input, textarea')) getSelection()?.removeAllRanges();
}
