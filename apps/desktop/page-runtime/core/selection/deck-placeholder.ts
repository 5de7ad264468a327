/** Releases a slide box from its prompt, when the person begins to write in it. */

import { deckShellOn } from '../frame/frame-state.ts';
import { i18n } from '../frame/frame-strings.ts';
import { elementOf } from '../frame/runtime-chrome.ts';
import { aroundAllWords } from '../identity/key-styles.ts';
import {
  PLACEHOLDER_ATTR,
  PLACEHOLDER_PROMPT_ATTR,
  PLACEHOLDER_TEXT_ATTR,
} from '../operations/fit-wrappers.ts';

/** Takes the prompt marks off the box around `el`. The prompt goes; what somebody has written stays. */
export function clearDeckPlaceholder(el: Element): void {
  const box = el.closest(`[${PLACEHOLDER_ATTR}]`);
  if (!box) return;
  box.removeAttribute(PLACEHOLDER_ATTR);
  const line =
    box.querySelector(`[${PLACEHOLDER_TEXT_ATTR}]`) ??
    box.querySelector(TEXT_LINES) ??
    (box.matches(TEXT_LINES) ? box : null);
  if (!line) return;
  line.removeAttribute(PLACEHOLDER_TEXT_ATTR);
  const text = line.textContent.trim();
  const prompts = [
    (box.getAttribute(PLACEHOLDER_PROMPT_ATTR) ?? '').trim(),
    i18n('deckPlaceholderTitle'),
    i18n('deckPlaceholderBody'),
  ];
  if (!prompts.includes(text)) return;
  // The look that was chosen for the prompt is that of the words.
  const words = aroundAllWords(line);
  words.textContent = '';
  // Without a break, the browser writes beside an empty line of a box.
  if (line !== el) words.append(document.createElement('br'));
}

/** The first thing that is written into a box takes its prompt away. */
export function installPlaceholderRelease(): void {
  document.addEventListener(
    'beforeinput',
    () => {
      const at = elementOf(document.getSelection()?.anchorNode);
      if (at && deckShellOn) clearDeckPlaceholder(at);
    },
    true,
  );
}

const TEXT_LINES = 'h1, h2, h3, p, li';
