/**
 * The hints of a document's empty lines: what could be written there, until something is. They are drawn by a stylesheet
 * of the runtime, so a page that is only read never shows them.
 */
import { RUNTIME_ATTR_PREFIX } from '#shared/page/editor-marks.ts';
import { chromeStyle } from '../core/frame/runtime-chrome.ts';

const EMPTY_ATTR = `${RUNTIME_ATTR_PREFIX}empty`;

/** Finds the lines with a hint and shows those of empty ones. */
export function showPlaceholderHints(root: ParentNode = document): void {
  chromeStyle('lx-placeholder-hints', 'doc-placeholder', HINTS_CSS);
  hinted = [...root.querySelectorAll('[data-lx-doc-tab] [data-lx-placeholder]')];
  update();
}

export function installPlaceholderHints(): void {
  document.addEventListener('input', update, true);
}

let hinted: Element[] = [];

function update(): void {
  for (const line of hinted) {
    const isEmpty = !line.textContent && !line.querySelector('img, svg');
    if (isEmpty !== line.hasAttribute(EMPTY_ATTR)) line.toggleAttribute(EMPTY_ATTR, isEmpty);
  }
}

/** The hint takes no room, and stands where the words will: also in the middle of a centred line. */
const HINTS_CSS = `
[${EMPTY_ATTR}]::before {
  content: attr(data-lx-placeholder);
  display: block;
  height: 0;
  color: var(--lx-doc-muted, GrayText);
  opacity: 0.7;
  pointer-events: none;
}`;
