// When the person last wrote in the open page. What comes up by itself waits until they rest.
import { onFrameReport } from './frame-reports.ts';

let typedAt = 0;
let editedAt = 0;

/** In milliseconds since the epoch; 0 when they haven't. Keys that change nothing count, too. For `midThought`. */
export function lastTypedAt(): number {
  return typedAt;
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
  const ends = [
    onFrameReport('person:typing', noteTyping),
    onFrameReport('operation', () => {
      editedAt = Date.now();
      noteTyping();
    }),
  ];
  return () => {
    for (const end of ends) end();
  };
}
