/** What stands in the margins of a document: the numbers of its lines and the ruler. */

import { LINE_NUMBERS_ATTR, PAGE_GAP_ATTR } from '#shared/documents/document-markup.ts';
import type { LineNumberMode } from '#shared/documents/tool-commands.ts';
import { docShellOn } from '../../core/frame/frame-state.ts';
import { onAttributesChanged, whenParsed } from '../../core/hygiene/page-watch.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { setAttrs } from '../../editing/document-tools/attribute-changes.ts';
import { currentTab, documentRoot } from '../../editing/session/document-places.ts';
import { followTypingPrefs } from '../../editing/session/typing-preferences.ts';
import { registerToolbarCommands } from '../../editing/toolbar/dispatcher.ts';
import { lineNumberMode, lineNumberOps, paintLineNumbers } from './line-numbers.ts';
import { initDocRuler, showRuler } from './ruler.ts';

export function installMargins(): void {
  registerToolbarCommands({
    docLineNumbers({ value }) {
      const root = documentRoot();
      if (root && !blockedByReadOnly()) setAttrs(lineNumberOps(root, value as LineNumberMode), 'Line numbers');
    },
  });
  document.addEventListener('input', repaintSoon, { capture: true, passive: true });
  addEventListener('resize', repaintSoon);
  whenParsed(() => onAttributesChanged([LINE_NUMBERS_ATTR], repaintSoon));
  initDocRuler({ root: documentRoot });
  followTypingPrefs(showRuler);
}

const REPAINT_MS = 250;
const PAGE_GAP = `[${PAGE_GAP_ATTR}]`;

let timer: ReturnType<typeof setTimeout> | undefined;

/** Also when the numbers have just been switched off. */
function repaintSoon(event?: unknown): void {
  if (!docShellOn || (event instanceof Event && !lineNumberMode(documentRoot()))) return;
  clearTimeout(timer);
  timer = setTimeout(
    () => {
      try {
        const tab = currentTab();
        if (tab) paintLineNumbers(tab, PAGE_GAP);
      } catch (error) {
        console.warn('[line-numbers] redraw failed', String(error).slice(0, 160));
      }
    },
    event instanceof Event ? REPAINT_MS : 0,
  );
}
