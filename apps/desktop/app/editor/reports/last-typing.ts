// When the person last wrote, in the open page or beside it. What comes up by itself waits until they rest.
import { isTextEntry } from '../../core/phone/typing.ts';
import { onFrameReport } from './frame-reports.ts';

let typedAt = 0;
let typedInPageAt = 0;
let editedAt = 0;

/** In milliseconds since the epoch; 0 when they haven't. Keys that change nothing count, too. For `midThought`. */
export function lastTypedAt(): number {
  return typedAt;
}

/** Only keys that were pressed in the open page. */
export function lastTypedInPageAt(): number {
  return typedInPageAt;
}

/** Only what has changed the page. */
export function lastUserEditAt(): number {
  return editedAt;
}

/** Works until the function that it answers is called. */
export function followTyping(): () => void {
  const noteTyping = (): void => {
    typedAt = Date.now();
  };
  // Whoever goes from button to button by key writes nothing.
  const noteKey = ({ target }: KeyboardEvent): void => {
    if (target instanceof Element && isTextEntry(target)) noteTyping();
  };
  addEventListener('keydown', noteKey, true);
  const ends = [
    () => removeEventListener('keydown', noteKey, true),
    onFrameReport('person:typing', () => {
      typedInPageAt = Date.now();
      noteTyping();
    }),
    onFrameReport('operation', () => {
      editedAt = Date.now();
      noteTyping();
    }),
  ];
  return () => {
    for (const end of ends) end();
  };
}
