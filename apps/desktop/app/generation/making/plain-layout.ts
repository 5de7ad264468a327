// Lays the words of a document or a deck out without a design.
import type { SectionBlock } from '#shared/device-ai/words/section-blocks.ts';
import type { DeckSlideWords } from '#shared/page/making/kit-request.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import { createLogger } from '../../core/log/logger.ts';
import { getAuthToken } from '../../core/session/auth-token.ts';
import { cowriteFallbackHtml, type StartOutline } from '../blank-create/cowriting.ts';
import { starterDeckHtml } from '../blank-create/starter-deck.ts';
import { deckFromWords } from './deck-from-words.ts';
import type { PrivateMakeDeps } from './extension.ts';

/** What was written to an outline: the blocks of each section, or the slides. */
export interface WrittenWords {
  sections?: readonly (readonly SectionBlock[])[];
  slides?: readonly DeckSlideWords[];
}

const log = createLogger('private-create');

/** What wasn't written keeps a hint on what belongs there. */
export async function plainHtml(
  kind: 'doc' | 'presentation',
  title: string,
  outline: StartOutline,
  { sections = [], slides = [] }: WrittenWords,
  { t, locale }: Pick<PrivateMakeDeps, 't' | 'locale'>,
): Promise<string> {
  if (kind === 'presentation') {
    const words = slides.length > 0 ? slides : outline.sections.map(emptySlide);
    try {
      const starter = await starterDeckHtml(title, outline.lang || locale, getAuthToken());
      const deck = deckFromWords(starter, words);
      if (deck) return deck;
    } catch (error) {
      log.warn('[private-create] starter deck failed — the contract deck', `${error}`.slice(0, 120));
    }
  }
  const base = cowriteFallbackHtml(kind, title, outline, { t, locale });
  return kind === 'doc' && sections.some((blocks) => blocks.length > 0)
    ? fillPlainDoc(base, sections, outline.subtitle)
    : base;
}

/** Each empty place of the document, in turn, gets the blocks of its section. A section without any keeps its place. */
export function fillPlainDoc(
  html: string,
  sections: readonly (readonly SectionBlock[])[],
  subtitle = '',
): string {
  let at = 0;
  const filled = html.replace(/<p\b[^>]*\sdata-lx-slot\b[^>]*><br><\/p>/g, (place) => {
    const blocks = sections[at++] ?? [];
    return blocks.length > 0 ? blocksHtml(blocks, '') : place;
  });
  const below = `<p data-lx-style="subtitle">${escapeHtml(subtitle)}</p>`;
  return subtitle ? filled.replace('</h1>\n', () => `</h1>\n${below}\n`) : filled;
}

/** One block a line. */
export function blocksHtml(blocks: readonly SectionBlock[], indent = '      '): string {
  return blocks.map((block) => indent + blockHtml(block)).join('\n');
}

function blockHtml(block: SectionBlock): string {
  if ('items' in block) {
    const items = block.items.map((item) => `<li>${escapeHtml(item)}</li>`).join('');
    return `<${block.type}>${items}</${block.type}>`;
  }
  const text = escapeHtml(block.text);
  if (block.type === 'h3') return `<h3>${text}</h3>`;
  return block.type === 'quote' ? `<blockquote><p>${text}</p></blockquote>` : `<p>${text}</p>`;
}

function emptySlide({ title, holds }: StartOutline['sections'][number]): DeckSlideWords {
  return { role: 'content', title, texts: [], holds };
}
