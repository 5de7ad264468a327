// A press on a bar works its control and leaves the caret, the selection and the keyboard in the page. Only a field takes
// the keyboard.
import type { MouseEvent } from 'react';

const FIELDS = 'input:not([type="checkbox"], [type="radio"], [type="button"]), select, textarea';

export function keepInPage(event: MouseEvent): void {
  if (!(event.target as Element).closest(FIELDS)) event.preventDefault();
}
