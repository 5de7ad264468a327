// The pages that something new begins as: a blank document, and a presentation built from the contract's slides.

import {
  type BlankDocumentOptions,
  blankDocumentHtml,
  blankDocumentLang,
} from '#shared/page/format/blank-document.ts';
import { SLIDE_PALETTE } from '#shared/page/format/slide-palette.ts';
import { PRESENTATION_V1, VISUAL_CONTRACT_ATTR } from '#shared/page/format/visual-contracts.ts';
import { mirroredBoxes } from '#shared/page/slide-operations.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import type { Translate } from '../../core/words/translate.ts';

/** The words and the language that a page is made in. */
export interface PageLocale {
  t: Translate;
  locale: string;
}

export interface OutlineSection {
  title: string;
  /** A few words on what belongs there. */
  holds?: string;
}

export interface PresentationOptions {
  /**
   * Slides with a blank title are left out. If none remain, the deck gets one empty slide after
   * its cover.
   */
  slides?: OutlineSection[];
  /** False leaves the cover without a name. */
  cover?: boolean;
  lang?: string;
}

/**
 * Without `loc` the page gets neither a language nor hints from here, only its name and the
 * extras.
 */
export function blankDocHtml(
  title: string,
  loc?: PageLocale,
  extras: Pick<BlankDocumentOptions, 'sections' | 'cover'> = {},
): string {
  // `t` may answer the key itself when it has no words for it. That counts as nothing found, so a
  // key never shows up in the page as a hint or a name.
  const text = (key: string, more?: Record<string, unknown>): string | undefined => {
    const found = loc?.t(key, more);
    return found && found !== key ? found : undefined;
  };
  const titleHint = text('doc.titleHint');
  const name = title.trim() || titleHint || 'Document';
  if (!loc) return blankDocumentHtml(name, extras);
  return blankDocumentHtml(name, {
    lang: loc.locale,
    tabLabel: text('doc.tabName', { count: '1' }),
    titleHint,
    bodyHint: text('doc.bodyHint'),
    ...extras,
  });
}

/**
 * Fills the contract's skeletons for the cover and the body slides, then wraps them in a whole
 * page. Title, outline and language are escaped before they go in.
 */
export function blankPresentationHtml(title: string, options: PresentationOptions = {}): string {
  const name = escapeHtml(title.trim() || 'Presentation');
  const outline = (options.slides ?? []).filter((slide) => slide.title.trim());
  const { lang, dir } = blankDocumentLang(options.lang);
  // The boxes are mirrored for languages written from right to left, before any words are filled
  // in.
  const layout = (id: string) => (dir === 'rtl' ? mirroredBoxes(skeletonOf(id)) : skeletonOf(id));
  const body = layout('title-body');
  const cover = layout('title');
  // The replacement is a function because a string would give "$&" or "$1" in a title a special
  // meaning. With `cover` false the cover slide stays, but its heading is empty; the page title
  // still has the name. A skeleton that isn't found is empty and drops out in the filter.
  const slides = [
    options.cover === false ? cover : cover.replace('<h1></h1>', () => `<h1>${name}</h1>`),
    ...(outline.length > 0 ? outline.map((slide) => slideOf(slide, body)) : [body]),
  ].filter(Boolean);
  const { renderCss, renderRuntime, shell } = PRESENTATION_V1;
  return [
    '<!doctype html>',
    `<html lang="${escapeHtml(lang)}"${dir ? ` dir="${dir}"` : ''}>`,
    '<head>',
    '<meta charset="utf-8">',
    '<meta name="viewport" content="width=device-width, initial-scale=1">',
    `<title>${name}</title>`,
    renderCss ? `<link rel="stylesheet" href="${renderCss}">` : '',
    SLIDE_PALETTE,
    renderRuntime ? `<script defer src="${renderRuntime}"></script>` : '',
    '</head>',
    '<body>',
    `<div ${VISUAL_CONTRACT_ATTR}="${PRESENTATION_V1.id}"${shell?.wrapper ? ` ${shell.wrapper}` : ''}>`,
    `  ${slides.join('\n  ')}`,
    '</div>',
    '</body>',
    '</html>',
    '',
  ].join('\n');
}

/** Names a deck: its page title and, unless `cover` is false, the heading of its cover. */
export function applyDeckName(html: string, name: string, options: { cover?: boolean } = {}): string {
  const text = escapeHtml(name.trim());
  // A blank name leaves the deck as it was.
  if (!text) return html;
  const titled = html.replace(/<title>[^<]*<\/title>/i, () => `<title>${text}</title>`);
  if (options.cover === false) return titled;

  // Searching from the cover mark onwards keeps an earlier heading from being renamed by mistake.
  const cover = /data-slide-role\s*=\s*(["'])cover\1/i.exec(titled)?.index;
  if (cover !== undefined) {
    const rest = titled.slice(cover);
    const named = rest.replace(/(<h1\b[^>]*>)[^<]*(<\/h1>)/i, (_, open, close) => open + text + close);
    // Nothing changes when no heading of plain text follows the mark, or when it already has this
    // name. The standard heading is then tried below.
    if (named !== rest) return titled.slice(0, cover) + named;
  }
  return titled.replace(
    /(<h1\b[^>]*>)\s*Presentation title\s*(<\/h1>)/i,
    (_, open, close) => open + text + close,
  );
}

/**
 * Fills the first empty heading and the first empty list item of the body skeleton. The hint
 * becomes an attribute and not text, so the item itself stays empty; without a hint it is left as
 * it is.
 */
function slideOf({ title, holds }: OutlineSection, body: string): string {
  const hint = escapeHtml(holds?.trim());
  return body
    .replace('<h2></h2>', () => `<h2>${escapeHtml(title.trim())}</h2>`)
    .replace('<li></li>', () => (hint ? `<li data-lx-placeholder="${hint}"></li>` : '<li></li>'));
}

/**
 * Answers the empty text for an id that the contract lacks, so that callers can filter it out.
 */
function skeletonOf(id: string): string {
  return PRESENTATION_V1.genSkeleton?.find((piece) => piece.id === id)?.html ?? '';
}
