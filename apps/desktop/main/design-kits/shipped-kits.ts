// The design kits that come with the program. Each is a folder with its colours and typefaces, its styles, the layouts of its
// slides, and the words that it is shown with.
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { SLIDE_PALETTE } from '#shared/page/format/slide-palette.ts';
import { PLAIN_KIT } from '#shared/page/making/kit-request.ts';
import { deckFace, documentFace, webFace, withoutComments } from './kit-faces.ts';
import type { ThemedKit } from './kit-theme.ts';
import type { KitOutline } from './kit-words.ts';
import type { KitSeed } from './start-page.ts';

/** Each but the palette is a word of `FACET_VOCAB`. */
export interface KitFacets {
  register: string;
  audience: string;
  artDirection: string;
  density: string;
  background: string;
  /** "light" or "dark". */
  mode: string;
  /** In a few words. */
  palette: string;
}

export interface ShippedKit extends ThemedKit {
  slug: string;
  name: string;
  revision: number;
  sample: KitOutline;
  /** What one would write with it, by which it is searched. */
  about: string[];
  facets: KitFacets;
}

/** Where designs come from. */
export interface KitStock {
  /** Those to choose from, in their order. */
  offered(): Promise<readonly ShippedKit[]>;
  /** Also one that is no longer offered: pages wear it. */
  kit(slug: string): Promise<ShippedKit | null>;
}

/** In the order in which they are offered. */
export const SHIPPED_SLUGS = ['journal', 'report', 'notebook', 'poster', 'evening', 'crayons'] as const;

export async function shippedKits(): Promise<ShippedKit[]> {
  return (kits ??= Promise.all(SHIPPED_SLUGS.map(readKit)));
}

export async function shippedKit(slug: string): Promise<ShippedKit | null> {
  return (await shippedKits()).find((kit) => kit.slug === slug) ?? null;
}

export const SHIPPED_STOCK: KitStock = { offered: shippedKits, kit: shippedKit };

/** A deck without any design, for the words of one that had one. */
export async function plainSeed(): Promise<KitSeed> {
  return (plain ??= readPlain());
}

let plain: Promise<KitSeed> | undefined;
let kits: Promise<ShippedKit[]> | undefined;

const KITS_ROOT = join(import.meta.dirname, '../../design-kits');

const read = (...place: string[]) => readFile(join(KITS_ROOT, ...place), 'utf8');

async function readPlain(): Promise<KitSeed> {
  const [texts, css, slides] = await Promise.all([
    read('texts.css'),
    read(PLAIN_KIT, 'deck.css'),
    read(PLAIN_KIT, 'slides.json'),
  ]);
  const styles = `${SLIDE_PALETTE}\n<style>\n${withoutComments(texts + css)}</style>`;
  return {
    slug: PLAIN_KIT,
    format: 2,
    faces: { presentation: deckFace('Presentation', styles, JSON.parse(slides)) },
  };
}

async function readKit(slug: string): Promise<ShippedKit> {
  const [facts, texts, common, deckCss, slides, documentCss, webCommon, webCss] = await Promise.all([
    read(slug, 'kit.json'),
    read('texts.css'),
    read('slides.css'),
    read(slug, 'deck.css'),
    read(slug, 'slides.json'),
    read(slug, 'document.css'),
    read('web.css'),
    read(slug, 'web.css'),
  ]);
  const known = JSON.parse(facts) as Omit<ShippedKit, 'slug' | 'seed'>;
  const { name, revision, look } = known;
  const variables = Object.entries(look).map(([variable, value]) => `  --${variable}: ${value};\n`);
  const styled = (mark: string, css: string) =>
    `<style ${mark}="${slug}">\n:root {\n${variables.join('')}}\n${withoutComments(css)}</style>`;
  const faces = {
    presentation: deckFace(name, styled('data-lx-deck-design', texts + common + deckCss), JSON.parse(slides)),
    doc: documentFace(name, styled('data-lx-doc-design', documentCss)),
    webpage: webFace(name, styled('data-lx-web-design', webCommon + webCss)),
  };
  return { ...known, slug, seed: { slug, revision, format: 2, faces } };
}
