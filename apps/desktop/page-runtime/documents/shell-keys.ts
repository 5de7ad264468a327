/**
 * Keys that open something of the shell while the page has the keyboard: finding in the page, opening a file, saving,
 * printing, the search of the menus, the list of shortcuts. The page itself may take them first.
 */
import type { DocUiMessage } from '#shared/frame/doc-ui-message.ts';
import { pressedOf } from '#shared/frame/shortcuts.ts';
import { isMenuSearchKey } from '#shared/frame/typed-keys.ts';
import { postToHost } from '../core/frame/host-link.ts';
import { playOwns } from '../core/locks/play-objects.ts';
import { keepTypedAhead, openWithKeys } from './typed-ahead.ts';

export function installShellKeys(): void {
  document.addEventListener('keydown', (event) => {
    if (event.defaultPrevented || playOwns(event)) return;
    const asked = askedBy(event);
    if (!asked) return;
    event.preventDefault();
    if (asked === 'shortcuts') {
      postToHost('shortcuts:open');
      keepTypedAhead();
    } else if (asked.open === 'save') postToHost('doc:ui', asked);
    else openWithKeys(asked);
  });
}

/** More than a few words are no query. */
const MOST_LETTERS = 100;

function askedBy(event: KeyboardEvent): DocUiMessage | 'shortcuts' | null {
  if (isMenuSearchKey(event)) return { open: 'menus' };
  const asked = pressedOf(event, ['shortcuts', 'openFile', 'save', 'print', 'find']);
  if (!asked || asked === 'shortcuts') return asked ?? null;
  if (asked !== 'find') return { open: asked };
  const words = String(getSelection() ?? '').trim();
  return words && words.length <= MOST_LETTERS && !words.includes('\n')
    ? { open: 'find', word: words }
    : { open: 'find' };
}
