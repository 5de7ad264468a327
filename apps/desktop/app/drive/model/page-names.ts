// The names that people read for pages, folders and shares, made from their paths. Signs that turn the direction of letters are
// left out: with one, a program's name can read as if it ended in ".pdf".

import { isHtmlName, isMainPageName, originalSegments, segmentsOf } from '#shared/files/drive-path.ts';
import { fileNameFrom } from '#shared/files/file-name-from.ts';
import type { Translate } from '../../core/words/translate.ts';
import type { DriveItem } from './drive-item.ts';

export interface ShareLabelEntry {
  path?: string;
  defaultLocalPath?: string;
  name?: string;
  /** "file" for a shared file; anything else is a folder. */
  resourceKind?: string;
  workspace?: { name?: string } | null;
}

const TURNS = /[\u202a-\u202e\u2066-\u2069]/g;

function asRead(name: string): string {
  return name.replace(TURNS, '');
}

/** "my-first_page" becomes "My first page"; dates and names with blanks stay as they are. */
export function titleFromFileName(name: string): string {
  const text = asRead(name).trim();
  if (!text || /\s/.test(text) || !/[-_]/.test(text) || !/\p{L}/u.test(text)) return text;
  return capitalised(text.replace(/[-_]+/g, ' ').trim());
}

/** The readable name of the page at a path; a main page is called after its folder. */
export function pageNameForPath(path: string, t: Translate): string {
  const segments = originalSegments(asRead(path));
  const leaf = segments.at(-1);
  if (!leaf) return '';
  if (isMainPageName(leaf)) return segments.length <= 2 ? t('tree.publicMainPage') : segments.at(-2)!;
  if (isHtmlName(leaf)) return titleFromFileName(leaf.replace(/\.html?$/i, '')) || leaf;
  return leaf;
}

/** What a file is called among the person's downloads: of many pages, the file itself is called "index.html". */
export function downloadNameFor(path: string, t: Translate): string {
  const name = isHtmlName(path) && fileNameFrom(pageNameForPath(path, t));
  return name ? `${name}.html` : (segmentsOf(path).at(-1) ?? '');
}

/** The name that the tree shows for a file. Without its path, a main page is called just that. */
export function friendlyFileName(name: string, simplified: boolean, t: Translate, path?: string): string {
  if (!simplified) return asRead(name);
  if (path && /\.[a-z\d]+$/i.test(name)) return pageNameForPath(path, t) || asRead(name);
  if (isMainPageName(name)) return t('tree.mainPage');
  return isHtmlName(name) ? titleFromFileName(name.replace(/\.html?$/i, '')) : asRead(name);
}

export function folderNameForPath(path: string): string {
  return originalSegments(asRead(path)).at(-1) ?? '';
}

export function friendlyShareLabel(entry: ShareLabelEntry, t: Translate): string {
  const segments = segmentsOf(asRead(entry.path || entry.defaultLocalPath || ''));
  const leaf = segments.at(-1) ?? '';
  const name = asRead(entry.name ?? '').trim();
  const home = entry.workspace?.name?.trim() || t('tree.publicMainPage');
  const tells = (text: string): boolean => text !== '' && !isMainPageName(text.trim());
  if (entry.resourceKind !== 'file') {
    if (tells(name)) return name;
    return tells(leaf) ? humanizeSegment(leaf) : home;
  }
  if (!leaf) return tells(name) ? name : home;
  if (isMainPageName(leaf) && segments.length < 3) return home;
  return pageNameForPath(segments.join('/'), t);
}

/** The name that a row shows for an item. */
export function driveItemName(item: DriveItem, t: Translate): string {
  if (item.trashedPath) {
    const place = item.trashedPath;
    return (item.type === 'folder' ? folderNameForPath(place) : pageNameForPath(place, t)) || asRead(item.name);
  }
  if (item.type === 'folder') return asRead(item.name);
  if (item.source !== 'shared') return pageNameForPath(item.path, t) || asRead(item.name);
  return friendlyShareLabel(
    {
      path: item.storagePath || item.path,
      name: item.name,
      resourceKind: 'file',
      workspace: { name: item.externalWorkspace ?? undefined },
    },
    t,
  );
}

/** A path's segment as a label. */
function humanizeSegment(segment: string): string {
  return titleFromFileName(segment);
}

function capitalised(text: string): string {
  const [first = '', ...rest] = text;
  return first.toLocaleUpperCase() + rest.join('');
}
