// The program was started before the disk of the workspace was there, or somebody has deleted the whole folder. What would be made in
// its place lies hidden below the disk once that is connected. So the person says what it is.
import type { AppWindow, DesktopHost } from '../../platform/host.ts';
import type { LocalStore } from '../workspace/local-store.ts';

const LOOK_AGAIN = 0;
const BEGIN_ANEW = 1;

/** Asks until the workspace is there, or an empty one is wanted, and shows it then. Nothing is saved before. Never fails. */
export async function untilFound(
  host: Pick<DesktopHost, 'ask'>,
  window: AppWindow,
  store: LocalStore,
): Promise<void> {
  try {
    while (store.disk.isMissing) {
      const answer = await host.ask(window, {
        message: 'Your workspace isn’t there',
        detail: `${store.root}\nIf it lies on a disk of its own, connect that, and look again.`,
        buttons: ['Look again', 'Begin with an empty one'],
        standard: LOOK_AGAIN,
      });
      if (answer === BEGIN_ANEW) store.disk.beginAnew();
      if (!window.contents.isAlive()) return;
    }
    await store.ensureRoot();
    await window.contents.run('location.reload()');
  } catch {
    // In a tab of a plain browser, nothing can be asked.
    console.warn(`Your workspace, ${store.root}, isn’t there. If it lies on a disk of its own, connect that.`);
    console.warn(`To begin with an empty one, make a folder ".lumivex" in it.`);
  }
}
