/** Follows the placeholders of a page while it is edited. */
import { __EDITOR_MODE_DETECT__ } from '../../core/frame/frame-state.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { afterHistoryStep } from '../../core/history/undo-history.ts';
import { onElementsAdded, whenParsed } from '../../core/hygiene/page-watch.ts';
import { provideDocuments } from '../../core/neighbours/documents.ts';
import {
  BANNER_ID,
  clearPlaceholderMarkerIfFilled,
  paintPlaceholderTabWords,
  refreshPlaceholderBanner,
} from './banner.ts';
import { documentPlaceholderClick, fillMediaPlaceholder } from './fill-media.ts';
import { looksLikeUnfilledAffordance, mediaPlaceholderKind, PLACEHOLDER_ATTR } from './unfilled.ts';

/** Heard before the page's own selecting. */
export function installPlaceholderPresses(): void {
  // The capturing listener runs on the way down, the other on the way back up. A media placeholder
  // in a document is therefore dealt with by the first and doesn't reach the second.
  document.addEventListener('click', documentPlaceholderClick, true);
  document.addEventListener('click', chooseItsWords);
}

export function installPlaceholders(): void {
  provideDocuments({
    refreshPlaceholderBanner,
    paintPlaceholderTabWords: () => paintPlaceholderTabWords(),
    mediaPlaceholderKind,
    fillMediaPlaceholder,
  });
  whenParsed(() => setTimeout(refreshPlaceholderBanner));
  // What is added may be a placeholder itself or a larger piece that holds one, so both are asked.
  onElementsAdded((el) => {
    if (el.matches(PLACEHOLDER) || el.querySelector(PLACEHOLDER)) refreshSoon();
  });
  afterHistoryStep(refreshSoon);
  // Ahead of whoever takes down what this input changed.
  document.addEventListener(
    'input',
    () => {
      // The caret is asked rather than the event, whose target in editable text is the whole
      // editing host. The marker is checked at once; other input only matters while a banner is
      // shown.
      const written = elementOf(getSelection()?.anchorNode)?.closest(PLACEHOLDER) ?? null;
      if (written) clearPlaceholderMarkerIfFilled(written);
      else if (document.getElementById(BANNER_ID)) refreshSoon();
    },
    true,
  );
}

const PLACEHOLDER = `[${PLACEHOLDER_ATTR}]`;
const SETTLES_MS = 150;

let timer: ReturnType<typeof setTimeout> | undefined;

/**
 * Each call starts the wait again, so a burst gives one refresh: calls at 0 and 100 ms lead to a
 * single one at 250 ms.
 */
function refreshSoon(): void {
  clearTimeout(timer);
  timer = setTimeout(refreshPlaceholderBanner, SETTLES_MS);
}

/** What is typed next takes the place of the words that say what is wanted. */
function chooseItsWords({ target }: MouseEvent): void {
  const placeholder = elementOf(target)?.closest<HTMLElement>(PLACEHOLDER);
  const selection = getSelection();
  if (!__EDITOR_MODE_DETECT__ || !placeholder?.isContentEditable || isOverlayElement(placeholder)) return;
  // Words already selected by dragging are left alone, and so is a placeholder that is empty or
  // already written over.
  if (selection?.isCollapsed && placeholder.textContent && looksLikeUnfilledAffordance(placeholder))
    selection.selectAllChildren(placeholder);
}
