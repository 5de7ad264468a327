/**
 * What the empty lines of a slide say while the deck is edited. A stylesheet of the runtime draws it, so it is never part
 * of the deck.
 */
import { RUNTIME_ATTR_PREFIX } from '#shared/page/editor-marks.ts';
import { waitsForTouchEditing } from '../core/frame/frame-state.ts';
import { i18n } from '../core/frame/frame-strings.ts';
import { onHostMessage } from '../core/frame/host-link.ts';
import { chromeStyle, elementOf } from '../core/frame/runtime-chrome.ts';
import { textEditing } from '../core/neighbours/text-editing.ts';

export function installDeckPrompts(): void {
  let isDeck = false;
  const paint = () => {
    if (isDeck) chromeStyle('lx-deck-prompts', 'deck-prompts', promptsCss());
    else document.getElementById('lx-deck-prompts')?.remove();
  };
  onHostMessage('deck:configure', ({ enabled }) => {
    isDeck = Boolean(enabled);
    if (isDeck) for (const line of document.querySelectorAll(LINES)) mark(line);
    paint();
  });
  onHostMessage('set-i18n', paint);
  document.addEventListener(
    'input',
    () => {
      const line = isDeck && elementOf(document.getSelection()?.anchorNode)?.closest(LINES);
      if (line) mark(line);
    },
    true,
  );
  // The prompt says that one click is enough. The click itself selects the line first.
  addEventListener(
    'click',
    ({ target, clientX, clientY, ctrlKey, metaKey, shiftKey }) => {
      const line = isDeck && elementOf(target as Node)?.closest<HTMLElement>(LINES);
      if (!line || line.textContent || line === textEditing.editingElement()) return;
      if (ctrlKey || metaKey || shiftKey || waitsForTouchEditing()) return;
      setTimeout(() => textEditing.openTextAt(line.closest<HTMLElement>(BOX)!, clientX, clientY));
    },
    true,
  );
}

const BOX = '[data-lumivex-slide] [data-lumivex-box]';
const TITLES = `${BOX} :is(h1, h2, h3)`;
const TEXTS = `${BOX} :is(p, li)`;
const LINES = `${TITLES}, ${TEXTS}`;
const EMPTY_ATTR = `${RUNTIME_ATTR_PREFIX}empty`;

/** A line that somebody has emptied holds a line break, which no selector tells from one with text around it. */
function mark(line: Element): void {
  const isEmpty =
    !line.textContent && Boolean(line.firstElementChild) && !line.querySelector('img, svg, video');
  if (isEmpty !== line.hasAttribute(EMPTY_ATTR)) line.toggleAttribute(EMPTY_ATTR, isEmpty);
}

function promptsCss(): string {
  const prompt = (lines: string, text: string) =>
    `:is(${lines}):is(:empty, [${EMPTY_ATTR}])::before { content: ${JSON.stringify(text)}; }`;
  return `${prompt(TITLES, i18n('deckPlaceholderTitle'))}
${prompt(TEXTS, i18n('deckPlaceholderBody'))}
:is(${LINES}):is(:empty, [${EMPTY_ATTR}])::before { opacity: 0.38; font-weight: 400; pointer-events: none; }
:is(${LINES})[${EMPTY_ATTR}]::before { float: inline-start; height: 0; }`;
}
