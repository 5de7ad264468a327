// Picks the first name of a page that reads like one a person gave. Where there is none, the caller has words of its
// own.

import { DATA_FOLDER, segmentsOf } from '#shared/files/drive-path.ts';
import { titleFromFileName } from '../model/page-names.ts';

export interface PageNameSources {
  /** The name stored for the page. */
  pageName?: string | null;
  title?: string | null;
  /** The text of its first heading. */
  h1?: string | null;
  folderName?: string | null;
  /** Its file name. */
  fileSlug?: string | null;
}

/** "Budget2026" is none. */
export function isId(name: string): boolean {
  return HEX_RE.test(name) || CUID_RE.test(name) || INDEX_CUID_RE.test(name);
}

/** Does a name look like one that a machine made? A missing name does. */
export function isHashy(name: string | null | undefined): boolean {
  const text = name?.trim() ?? '';
  if (!text || /^index$/i.test(text)) return true;
  if (isId(text)) return true;
  const characters = [...text];
  if (/\s/.test(text) || characters.length < 8) return false;
  const digits = characters.filter((character) => /\d/.test(character)).length;
  return digits / characters.length >= 0.3 || !VOWELS_RE.test(text);
}

export function friendlyPageName({
  pageName,
  title,
  h1,
  folderName,
  fileSlug,
}: PageNameSources): string | null {
  const named = [pageName, title && stripSiteSuffix(title), h1, folderName].find((name) => !isHashy(name));
  if (named) return prettyName(named);
  const slug = fileSlug?.replace(/\.[a-z0-9]+$/i, '');
  if (isHashy(slug)) return null;
  const words = humanizeSlug(slug!);
  return isHashy(words) ? null : words;
}

/** The name of a data view, which is a page in a folder for data; null for any other page. */
export function friendlyDataViewName(filePath: string, content: string | null | undefined): string | null {
  if (!content || !segmentsOf(filePath).slice(0, -1).includes(DATA_FOLDER)) return null;
  const found = [TITLE_RE, DASHBOARD_HEADING_RE].map((pattern) =>
    plainText(pattern.exec(content)?.groups?.text),
  );
  return found.find((name) => !isHashy(name) && !/^index-/i.test(name)) ?? null;
}

const HEX_RE = /^[0-9a-f]{8,}(?:-[0-9a-f]{4,})*$/i;
/** Long words have no digits. */
const CUID_RE = /^(?=\D*\d)[a-z][a-z0-9]{19,}$/i;
const INDEX_CUID_RE = /^index[-_](?=\D*\d)[a-z0-9]{8,}$/i;
/** A letter of another script counts as one, too. */
const VOWELS_RE = /[aeiouy]|(?![a-z])\p{L}/iu;

const TITLE_RE = /<title\b[^>]*>(?<text>.*?)<\/title>/is;
const DASHBOARD_HEADING_RE =
  /<h1\b[^>]*\sid\s*=\s*(?:"qz-dash-title"|'qz-dash-title')[^>]*>(?<text>.*?)<\/h1>/is;

/** "Trips | Lumivex" is called "Trips". */
function stripSiteSuffix(title: string): string {
  return title.replace(/\s+[|·–—-]\s+Lumivex\s*$/i, '');
}

function prettyName(name: string): string {
  return titleFromFileName(name.replace(/\s+/g, ' '));
}

function humanizeSlug(slug: string): string {
  return titleFromFileName(slug);
}

function plainText(html = ''): string {
  return html
    .replace(/<[^>]*>/g, '')
    .replaceAll('&amp;', '&')
    .replaceAll('&quot;', '"')
    .replaceAll('&#39;', "'")
    .replaceAll('&lt;', '<')
    .replaceAll('&gt;', '>')
    .replace(/[“”]/g, '"')
    .trim();
}
