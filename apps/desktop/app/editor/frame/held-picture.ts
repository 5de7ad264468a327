// A page that is opened anew in its own place: what is on screen stays until the new frame can be seen, so that no
// skeleton flashes between two views of one page.
import { pause } from '../../core/pause.ts';

/** Nobody looks at a still picture for longer than this. */
const LONGEST_MS = 1500;
const LOOK_EVERY_MS = 16;

/** Settles as `reopen` does. */
export function behindHeldPicture(reopen: () => Promise<void>): Promise<void> {
  if (!document.startViewTransition || document.hidden) return reopen();
  return new Promise((resolve, reject) => {
    const transition = document.startViewTransition(async () => {
      const until = performance.now() + LONGEST_MS;
      let isOpen = false;
      void reopen()
        .then(resolve, reject)
        .then(() => (isOpen = true));
      // No frames are drawn meanwhile, so there are none to wait for.
      while (performance.now() < until && !(isOpen && document.querySelector('.doc-pane[aria-busy="false"]'))) {
        await pause(LOOK_EVERY_MS);
      }
    });
    transition.ready.catch(() => {});
  });
}
