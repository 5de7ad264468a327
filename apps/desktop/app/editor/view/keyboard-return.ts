// When something of the shell that held the keyboard closes, the person goes on in the page where they were.
import { editorFrame } from '../frame/frame-target.ts';

/** By then the frame has taken the keyboard, if there is a text in it that is being written. */
const FRAME_TAKES_IT_MS = 80;

export function giveKeyboardToPage(): void {
  const frame = editorFrame();
  if (!frame) return;
  // Every command ends with the keyboard back in the text. This one, without a value, has nothing else to do.
  frame.send('toolbar:action', { command: 'applyImageSrc' });
  setTimeout(() => {
    const { activeElement } = document;
    if (!activeElement || activeElement === document.body) frame.focus();
  }, FRAME_TAKES_IT_MS);
}
