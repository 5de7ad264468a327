// A kit shown by a page that wears it, with words that one could believe. The page is drawn in a closed frame and loads
// nothing: what it needs beside the kit's design is written into it, and marked as no part of that.

import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { DeckSlideWords } from '#shared/page/making/kit-request.ts';
import { TYPEFACES } from '#shared/page/typefaces.ts';
import type { ThemeChoice } from '#shared/service/designs.ts';
import { fillOutline } from './fill-outline.ts';
import type { KitPage } from './kit-search.ts';
import { themedSeed } from './kit-theme.ts';
import type { KitOutline } from './kit-words.ts';
import { reflowDeck } from './reflow-deck.ts';
import type { ShippedKit } from './shipped-kits.ts';
import { asStartingPage, SK_STYLE_ATTR } from './start-page.ts';

/** `staticRoot` holds the styles and typefaces that pages link. */
export async function kitPreview(
  kit: ShippedKit,
  face: KitPage,
  staticRoot: string,
  choice: ThemeChoice = {},
): Promise<string> {
  const empty = themedSeed(kit, choice).faces[face]!;
  const filled =
    face === 'presentation'
      ? reflowDeck(empty, { slides: deckOf(kit.sample) })
      : fillOutline(empty, kit.sample, 'doc');
  const sheet = SHEETS[face];
  const [base, fonts] = await Promise.all([
    sheet ? readFile(join(staticRoot, sheet), 'utf8').catch(() => '') : '',
    fontsOf(empty, staticRoot),
  ]);
  const own = [base.replace(/@import[^;]*;/g, ''), fonts, ROOM[face]]
    .join('\n')
    .replace(/<\/(style)/gi, '<\\/$1');
  return asStartingPage(filled, {})
    .replace(/<script\b[^>]*><\/script>\n?/g, '')
    .replace(/<link\b[^>]*rel="stylesheet"[^>]*>/, () => `<style ${SK_STYLE_ATTR}>${own}</style>`);
}

const SHEETS: Partial<Record<KitPage, string>> = {
  presentation: 'presentation/presentation-widget.css',
  doc: 'doc/doc-widget.css',
};

/** The first page fills the frame. */
const ROOM: Record<KitPage, string> = {
  presentation: `html { overflow: hidden; }
[data-lumivex-presentation] { padding: 0 !important; }
[data-lumivex-slide] { width: 100% !important; margin: 0 !important; border-radius: 0 !important; box-shadow: none !important; }`,
  doc: 'html { overflow: hidden; zoom: 1.25; }',
  webpage: 'html { overflow: hidden; }',
};

/**
 * The rules of the program's own typefaces with the letters in them, for the families that the text names. Latin letters
 * are enough for a sample.
 */
export async function fontsOf(css: string, staticRoot: string): Promise<string> {
  const rules = Object.entries(TYPEFACES).map(async ([family, name]) => {
    if (!css.includes(family)) return '';
    const file = join(staticRoot, 'fonts', `${name}-latin-wght-normal.woff2`);
    const letters = await readFile(file, 'base64').catch(() => null);
    return (
      letters &&
      `@font-face { font-family: "${family}"; font-weight: 100 900; font-display: swap; src: url(data:font/woff2;base64,${letters}); }`
    );
  });
  return (await Promise.all(rules)).filter(Boolean).join('\n');
}

function deckOf({ title, subtitle, kicker, sections }: KitOutline): DeckSlideWords[] {
  const cover = { role: 'cover', title, kicker, texts: subtitle ? [subtitle] : [] } as const;
  const pages = sections.map(({ title: heading, blocks = [] }) => ({
    role: 'content' as const,
    title: heading,
    texts: blocks.map((block) => ('items' in block ? block.items.join('\n') : block.text)),
  }));
  return [{ ...cover, texts: [...cover.texts] }, ...pages];
}
