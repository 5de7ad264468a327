// Puts a design on what the stand-in for an AI has written: its words are laid out anew by the same code that gives designs to
// pages on a person's computer.

import { isHtmlName } from '#shared/files/drive-path.ts';
import { type DeckSlideWords, designWornBy } from '#shared/page/making/kit-request.ts';
import type { AiContext } from '#shared/service/generation.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { type KitLook, themedSeed } from '../../desktop/main/design-kits/kit-theme.ts';
import { shippedKit } from '../../desktop/main/design-kits/shipped-kits.ts';
import { type KitSeed, kitStartPage } from '../../desktop/main/design-kits/start-page.ts';
import {
  type AnyNode,
  elementsIn,
  parsePage,
  textOf,
} from '../../desktop/main/page-writing/source/page-tree.ts';
import type { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { type SampleReply, siteReply } from './sample-replies.ts';

/** `like` is a page that wears the design already, in the colours that it is to have; `find` knows the designs. */
export async function withDesign(
  reply: SampleReply,
  kit: AiContext['kit'],
  like?: string,
  find = shippedKit,
): Promise<SampleReply> {
  // Without a kit there is no lookup, and design stays undefined.
  const design = kit && (await find(kit.slug));
  if (!design || !reply.page) return reply;
  // A page to resemble goes before the theme: when like is given, kit.theme is not used.
  const seed = like ? colouredLike(design.seed, like) : themedSeed(design, kit.theme);
  if (reply.site) {
    return siteReply(reply.site.map((page) => ({ ...page, html: inColours(page.html, seed) })));
  }
  const page = dressed(reply.page, seed);
  // The page also stands inside the text, so both are changed. The replacement is a function
  // because a string would have signs such as $& in the page read as patterns.
  return { ...reply, page, text: reply.text.replace(reply.page, () => page) };
}

/** The first page of a folder that wears a design. */
export async function dressedPage(store: LocalStore, folder: string): Promise<string | undefined> {
  // Files are read one by one in the order of the listing, and reading stops at the first match.
  for (const { path, type, name } of await store.list(folder)) {
    if (type !== 'file' || !isHtmlName(name)) continue;
    const html = String(await store.read(store.relOf(path)));
    if (designWornBy(html)) return html;
  }
  return undefined;
}

/**
 * Finds the first :root rule that sets --ground. It allows no braces inside the rule, so a match
 * cannot run on into the next one.
 */
const LOOK = /:root \{[^{}]*--ground[^{}]*\}/;

/**
 * Copies the whole :root rule of the page into each face of the seed, fonts included if they are
 * set there. If the page has no such rule, the faces stay as they are.
 */
function colouredLike(seed: KitSeed, page: string): KitSeed {
  const look = LOOK.exec(page)?.[0];
  const faces = Object.entries(seed.faces).map(([face, html]) => [
    face,
    look ? html.replace(LOOK, () => look) : html,
  ]);
  return { ...seed, faces: Object.fromEntries(faces) };
}

/**
 * Slides are rebuilt from their words alone, while a document or webpage keeps its inner markup
 * and gets the design's page around it.
 */
function dressed(html: string, seed: KitSeed): string {
  const page = parsePage(html);
  const title = wordsOf(elementsIn(page, 'h1')[0] ?? elementsIn(page, 'title')[0]);
  const slides = elementsIn(page, '[data-lumivex-slide]');
  if (slides.length > 0) {
    const deck = { slides: slides.map(slideWords) };
    return kitStartPage(seed, { face: 'presentation', title, deck }).html;
  }
  const isDocument = elementsIn(page, '[data-lx-doc]').length > 0;
  const begun = kitStartPage(seed, { face: isDocument ? 'doc' : 'webpage', title }).html;
  const content = isDocument ? TAB.exec(html)?.[2] : /<main\b[^>]*>([\s\S]*)<\/main>/.exec(html)?.[1];
  if (isDocument) return begun.replace(TAB, (_, open, _old, close) => `${open}${content}${close}`);
  // The title goes into the heading of the design's page, so the old h1 would show it twice.
  const below = (content ?? '').replace(/<h1\b[\s\S]*?<\/h1>/, '');
  return begun
    .replace(/(<h1\b[^>]*>)[\s\S]*?(<\/h1>)/, (_, open, close) => `${open}${title}${close}`)
    .replace(/<p class="(?:over|lead)"[^>]*><\/p>\n?/g, '')
    .replace(/(<main>)[\s\S]*(<\/main>)/, (_, open, close) => `${open}${below}${close}`);
}

/**
 * Three groups, so that the tab's own tags can be kept while its content is exchanged. The content
 * ends at the first closing section tag.
 */
const TAB = /(<section\b[^>]*\bdata-lx-doc-tab\b[^>]*>)([\s\S]*?)(<\/section>)/;

function slideWords(slide: AnyNode, at: number): DeckSlideWords {
  const heading = elementsIn(slide, 'h1, h2')[0];
  // The box that holds the heading is left out, as its words are already the title.
  const texts = elementsIn(slide, '[data-lumivex-box]')
    .filter((box) => !heading || !elementsIn(box, 'h1, h2').includes(heading))
    .map((box) => elementsIn(box, 'h3, h4, p, li, tr').map(lineOf).filter(Boolean).join('\n') || wordsOf(box));
  return {
    role: at === 0 ? 'cover' : 'content',
    title: wordsOf(heading),
    texts: texts.filter(Boolean),
    notes: wordsOf(elementsIn(slide, '[data-lumivex-notes]')[0]),
  };
}

function lineOf(line: AnyNode): string {
  // A table row becomes one line, such as "Tents · 1200"; a line without cells gives its plain
  // text.
  return elementsIn(line, 'td').map(wordsOf).join(' · ') || wordsOf(line);
}

function wordsOf(node: AnyNode | undefined): string {
  return node ? oneLine(textOf(node)) : '';
}

/** A site keeps its layout. */
function inColours(html: string, seed: KitSeed): string {
  // The colours and fonts are read back from the CSS of the webpage face. If a name occurs twice,
  // the later value counts.
  const look = Object.fromEntries(
    [...(seed.faces.webpage ?? '').matchAll(/--(ground|ink|primary|accent|display|body): ([^;]*);/g)].map(
      ([, name, value]) => [name, value],
    ),
  ) as unknown as KitLook;
  const style = `<style data-lx-web-design="${seed.slug}">
:root { --ground: ${look.ground}; --ink: ${look.ink}; --sea: ${look.primary}; --sand: ${look.accent}; --coral: ${look.primary} }
body { font-family: ${look.body} }
h1, h2, header strong { font-family: ${look.display} }
.hero { color: var(--ground) }
</style>`;
  // At the end of the head these rules follow the page's own styles there, and so win over rules
  // of equal weight.
  return html.replace('</head>', () => `${style}\n</head>`);
}
