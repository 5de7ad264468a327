// The ready-made pages that come with the program. Each is a folder: `template.json` says what it is, `src/index.html` is
// the page, and `locales/LANGUAGE/src/index.html` the same page in another language.
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { pageKindOfHtml } from '#shared/page/format/page-kind.ts';
import type { Template } from '#shared/service/designs.ts';
import { fontsOf } from './kit-preview.ts';

export const TEMPLATES_ROOT = join(import.meta.dirname, '../../templates');

/** In the order in which they are offered. Their names are never a design kit's. */
export const SHIPPED_TEMPLATES = [
  ...['blank', 'pitch-deck', 'annual-report', 'event-page', 'budget', 'meeting-notes', 'lesson', 'cv'],
  ...['talk', 'letter', 'sign-up'],
] as const;

/** Those that only the program itself makes pages of. */
export const UNLISTED_TEMPLATES = ['booking-page'] as const;

export async function shippedTemplates(): Promise<Template[]> {
  return (templates ??= Promise.all(SHIPPED_TEMPLATES.map(readTemplate)));
}

/** What a model has to heed that writes on in the template's page. Null for a template that isn't the program's own. */
export async function templateInstructions(slug: string): Promise<string | null> {
  const isShipped = (SHIPPED_TEMPLATES as readonly string[]).includes(slug);
  return isShipped ? ((await readFacts(slug)).instructions ?? '') : null;
}

/** Null when there is none in that language. */
export async function templateText(
  slug: string,
  language: string,
  root = TEMPLATES_ROOT,
): Promise<string | null> {
  const place = language === 'en' ? ['src'] : ['locales', language, 'src'];
  return readFile(join(root, slug, ...place, 'index.html'), 'utf8').catch(() => null);
}

/** The page with its styles written into it and without its scripts, for a closed frame that loads nothing. */
export async function templatePreview(slug: string, staticRoot: string): Promise<string | null> {
  const html = await templateText(slug, 'en');
  if (!html) return null;
  const [fonts, ...sheets] = await Promise.all([
    fontsOf(html.includes('Inter') ? html : `${html}Inter`, staticRoot),
    ...[...html.matchAll(LINKED_SHEET)].map(([, place]) =>
      readFile(join(staticRoot, place!), 'utf8').catch(() => ''),
    ),
  ]);
  const linked = sheets.join('\n').replace(/@import[^;]*;|@font-face\s*\{[^}]*\}/g, '');
  const room = pageKindOfHtml(html) === 'page' ? '' : ROOM;
  const firstStyles = `<style>${`${fonts}\n${linked}`.replace(/<\/(style)/gi, '<\\/$1')}</style>`;
  return html
    .replace(/<script\b[^>]*>[\s\S]*?<\/script>\n?/gi, '')
    .replace(LINKED_SHEET, '')
    .replace(/<\/title>/i, (end) => end + firstStyles)
    .replace(/<\/head>/i, (end) => `<style>${room}</style>${end}`);
}

let templates: Promise<Template[]> | undefined;

const LINKED_SHEET = /<link\b[^>]*\shref="\/static\/([\w/.-]+\.css)"[^>]*>\n?/g;

/** Its paper fills the frame. */
const ROOM = `[data-lumivex-presentation] { padding: 0 !important; }
[data-lumivex-slide] { width: 100% !important; margin: 0 0 1.2% !important; border-radius: 0 !important; box-shadow: none !important; }
[data-lx-doc] { padding: 0 !important; }
[data-lx-doc-tab] { margin: 0 auto !important; border-radius: 0 !important; box-shadow: none !important; }`;

async function readTemplate(slug: string): Promise<Template> {
  const { instructions: _, ...facts } = await readFacts(slug);
  return { slug, ...facts };
}

async function readFacts(slug: string): Promise<Omit<Template, 'slug'> & { instructions?: string }> {
  return JSON.parse(await readFile(join(TEMPLATES_ROOT, slug, 'template.json'), 'utf8'));
}
