// What a page that is written together with Vyr begins as: where it goes, its outline, and the page it falls back to.

import { pickStarterDocCover } from '#shared/documents/cover.ts';
import { parentOf } from '#shared/files/drive-path.ts';
import { objectIn } from '#shared/values/given.ts';
import { blankDocHtml, blankPresentationHtml, type OutlineSection, type PageLocale } from './blank-pages.ts';

export interface CowritePlace {
  /** The folder that receives the new file. */
  parent: string;
  atRoot: boolean;
}

export interface StartOutline {
  /** A language tag, or the empty text. */
  lang: string;
  title: string;
  subtitle?: string;
  kicker?: string;
  sections: { title: string; holds: string }[];
}

export function cowritePlace(
  request: { into?: { kind: string; path: string } | null },
  workspaceSlug: string,
): CowritePlace {
  const { into } = request;
  const chosen = into?.kind === 'page' ? parentOf(into.path) : (into?.path ?? '').replace(/\/+$/, '');
  const isFolder = chosen !== workspaceSlug && chosen.includes('/');
  return isFolder ? { parent: chosen, atRoot: false } : { parent: workspaceSlug, atRoot: true };
}

/** The outline in a device's reply, or null when it has no title or no section. */
export function readCowriteOutline(reply: unknown): StartOutline | null {
  const outline = objectIn(objectIn(reply).outline);
  const title = textOf(outline.title);
  if (!title || !Array.isArray(outline.sections)) return null;
  const sections = outline.sections
    .map((section) => ({ title: textOf(objectIn(section).title), holds: textOf(objectIn(section).holds) }))
    .filter((section) => section.title);
  if (sections.length === 0) return null;
  const [subtitle, kicker] = [textOf(outline.subtitle), textOf(outline.kicker)];
  return {
    lang: typeof outline.lang === 'string' ? outline.lang : '',
    title,
    ...(subtitle ? { subtitle } : {}),
    ...(kicker ? { kicker } : {}),
    sections,
  };
}

export function cowriteFallbackHtml(
  kind: string,
  title: string,
  outline: StartOutline | null,
  loc: PageLocale,
): string {
  const lang = outline?.lang || loc.locale;
  const sections: OutlineSection[] | undefined = outline?.sections;
  if (kind === 'presentation') return blankPresentationHtml(title, { lang, slides: sections });
  const extras = { cover: pickStarterDocCover(), ...(sections ? { sections } : {}) };
  return blankDocHtml(title, { t: loc.t, locale: lang }, extras);
}

function textOf(value: unknown): string {
  return typeof value === 'string' ? value.trim() : '';
}
