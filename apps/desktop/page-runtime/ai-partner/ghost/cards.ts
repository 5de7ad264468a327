/** An element that a suggestion offers is shown as the placeholder it will become. Nobody makes it before it is taken. */
import { elementKind } from '#shared/page/making/element-kinds.ts';
import { runsText, type SuggestionLine } from '#shared/page/suggestion/lines.ts';
import { h } from '../../core/tool-kit/tool-elements.ts';
import { createPendingElement, type PendingOptions } from '../pending/placeholder.ts';
import { sketch } from '../pending/sketches.ts';

/** What the line asks for; null for a kind that nobody knows, or without a word about it. */
export function pendingOptions({ special, runs }: SuggestionLine): PendingOptions | null {
  const description = runsText(runs).trim();
  if (!special || !description || !(elementKind(special.kind) || special.kind === SIGNATURE)) return null;
  const { dataset, source } = special.attrs;
  return { kind: special.kind, description, dataset, source };
}

/** Fills the cards of a ghost, of which each stands for a line. `resized` hears when one gets another size. */
export function previewCards(
  cards: readonly HTMLElement[],
  lines: readonly SuggestionLine[],
  resized: () => void,
): void {
  onResized = resized;
  for (const [at, card] of cards.entries()) {
    const options = lines[at] && pendingOptions(lines[at]);
    if (!options) continue;
    const preview = previewOf(options);
    const label = card.querySelector('.ac-kind');
    card.className = 'ac-l ac-card';
    card.replaceChildren(preview);
    if (options.kind === SIGNATURE) continue;
    // As the card that will lie over the placeholder.
    const art = h('span', 'ac-art');
    art.append(sketch(options.kind));
    card.classList.add('ac-made');
    card.prepend(art);
    if (label) preview.prepend(label);
  }
  inColumns(cards);
}

export function forgetCards(): void {
  sizes.disconnect();
  previewEls.clear();
}

const SIGNATURE = 'signature';

const previewEls = new Map<string, HTMLElement>();
let onResized = () => {};
const sizes = new ResizeObserver(() => onResized());

function previewOf(options: PendingOptions): HTMLElement {
  const { kind, description, source, dataset } = options;
  const key = [kind, description, source, dataset].join('|');
  let preview = previewEls.get(key);
  if (!preview) {
    preview = createPendingElement(document, options);
    previewEls.set(key, preview);
    sizes.observe(preview);
  }
  for (const label of preview.querySelectorAll('.ac-kind')) label.remove();
  return preview;
}

/** Lines to sign stand beside each other, as they will in the page. */
function inColumns(cards: readonly HTMLElement[]): void {
  const isLine = (card: Element | undefined) =>
    card?.querySelector(':scope > figure[data-lx-signature]') != null;
  for (let at = 0; at < cards.length; at++) {
    if (!isLine(cards[at])) continue;
    const run = [cards[at]!];
    while (isLine(cards[at + 1]) && cards[at + 1] === run.at(-1)!.nextElementSibling) run.push(cards[++at]!);
    if (run.length < 2) continue;
    const columns = run.length === 3 ? 3 : 2;
    for (const [place, card] of run.entries()) {
      Object.assign(card.style, {
        display: 'inline-block',
        verticalAlign: 'top',
        width: `calc((100% - ${(columns - 1) * 0.5}in) / ${columns})`,
        marginInlineStart: place % columns ? '0.5in' : '0',
      });
    }
  }
}
