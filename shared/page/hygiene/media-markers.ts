// A page that is written by AI asks for its pictures and sounds by markers, which are resolved once it is written. When
// the writing was stopped, some never are: this puts a quiet picture in their place or takes them out.
import { escapeHtml } from '../../text/escape-html.ts';
import { attributeSpans, attributeText, TagReader } from '../markup-tags.ts';
import { type WrittenElement, withoutElements } from './without-elements.ts';

export interface ResolvedMarkers {
  html: string;
  /** Pictures that were drawn. */
  placeholders: number;
  /** Pictures that were taken out. */
  removed: number;
  audioRemoved: number;
}

export function fallbackUnresolvedMediaMarkers(page: string | null | undefined): ResolvedMarkers {
  const html = page ?? '';
  if (!html.includes('data-lx-media') && !html.includes('data-lx-audio')) {
    return { html, placeholders: 0, removed: 0, audioRemoved: 0 };
  }
  const pictures = withoutElements(html, (el) => isUnresolvedPicture(el) && !isKept(el));
  const drawn = withPlaceholders(pictures.html);
  const sounds = withoutElements(drawn.html, isUnresolvedSound);
  return {
    html: sounds.html,
    placeholders: drawn.placeholders,
    removed: pictures.removed,
    audioRemoved: sounds.removed,
  };
}

/** A picture that says nothing and disturbs nobody, as a data address. */
export function tastefulImagePlaceholderSvg(label: string, width = 800, height = 500): string {
  // By whole characters: half an emoji can't be written into an address.
  const name = escapeHtml([...label.trim().toWellFormed()].slice(0, 80).join(''));
  const at = (part: number) => Math.round(part);
  const [radius, barWidth] = [at(Math.min(width, height) * 0.12), at(width * 0.36)];
  const svg =
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}" role="img" aria-label="${name}">` +
    '<defs><linearGradient id="g" x1="0" y1="0" x2="1" y2="1"><stop offset="0" stop-color="#e0f2f1"/><stop offset="1" stop-color="#b2dfdb"/></linearGradient></defs>' +
    `<rect width="${width}" height="${height}" fill="url(#g)"/>` +
    `<g fill="#00897b" opacity="0.55"><circle cx="${at(width * 0.5)}" cy="${at(height * 0.42)}" r="${radius}"/>` +
    `<rect x="${at(width * 0.32)}" y="${at(height * 0.6)}" width="${barWidth}" height="14" rx="7"/></g></svg>`;
  return `data:image/svg+xml;utf8,${encodeURIComponent(svg)}`;
}

function isUnresolvedPicture({ name, attribute }: WrittenElement): boolean {
  return name === 'img' && attribute('data-lx-media') !== null && !attribute('src');
}

function isKept({ attribute }: WrittenElement): boolean {
  return attribute('data-lx-fallback')?.toLowerCase() === 'keep';
}

/** A recorder has no sound of its own, and never gets one. */
function isUnresolvedSound({ attribute, text }: WrittenElement): boolean {
  const kind = attribute('data-lx-audio');
  if (kind === null || kind.trim().toLowerCase() === 'record' || attribute('src')) return false;
  return !/<source\s[^>]*\bsrc\s*=\s*["']?[^\s"'>]/i.test(text());
}

/** Draws the pictures that are still unresolved. What asked for them goes. */
function withPlaceholders(html: string): { html: string; placeholders: number } {
  const tags = new TagReader(html);
  let drawn = '';
  let from = 0;
  let placeholders = 0;
  while (tags.next()) {
    if (tags.kind !== 'open' || tags.name !== 'img') continue;
    const spans = attributeSpans(html, tags.nameEnd);
    const read = (name: string) => {
      const span = spans.find((one) => one.name === name);
      return span ? attributeText(html, span) : null;
    };
    if (read('data-lx-media') === null || read('src')) continue;
    placeholders++;
    const size = (name: string, usual: number) => Number.parseInt(read(name) ?? '', 10) || usual;
    const picture = tastefulImagePlaceholderSvg(
      plain(read('alt') ?? ''),
      size('width', 800),
      size('height', 500),
    );
    drawn += `${html.slice(from, tags.nameEnd)} src="${picture}"`;
    from = tags.nameEnd;
    for (const { name, start, end } of spans) {
      if (name !== 'src' && !name.startsWith('data-lx-')) continue;
      drawn += html.slice(from, start);
      from = end;
    }
  }
  return { html: drawn + html.slice(from), placeholders };
}

/** The text that an attribute stands for. */
function plain(written: string): string {
  return written.replace(/&(amp|lt|gt|quot|#39);/g, (_, name: string) => CHARACTERS[name]!);
}

const CHARACTERS: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', '#39': "'" };
