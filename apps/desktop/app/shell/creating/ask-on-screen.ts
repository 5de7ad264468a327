// A question on a screen of its own, asked before something is made.
import { closeOverlay, openOverlay, openOverlays } from '../../core/overlays/open-overlays.ts';

/** `about` is what the screen is handed; it answers by `onConfirm`. Null when the person has left the question, however they did. */
export function askOnScreen<Answer, About extends object>(
  screen: string,
  about: About,
): Promise<Answer | null> {
  return new Promise((resolve) => {
    const settle = (answer: Answer | null): void => {
      end();
      closeOverlay(screen);
      resolve(answer);
    };
    openOverlay(screen, { ...about, onConfirm: settle });
    const end = openOverlays.subscribe(() => {
      if (!openOverlays.get().has(screen)) settle(null);
    });
  });
}
