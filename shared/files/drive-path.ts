// Drive paths: the workspace's slug, then folders, then the file, joined by "/". Pure functions of the text.

import { stripTrashWrapper, TRASH_FOLDER } from './trash-wrapper.ts';

const MAIN_PAGE = /^index\.html?$/i;
const HTML_PAGE = /\.html?$/i;

/** Folders of the system's own: a path with one of them is never listed. The trash is read by its own place. */
export const DATA_FOLDER = '.data';
export const HIDDEN_PREFIXES: ReadonlySet<string> = new Set(['.chat', '.lumivex']);

/** The non-empty pieces between slashes. */
export function segmentsOf(path: string): string[] {
  return path.split('/').filter(Boolean);
}

/** A name may well have two dots in it. */
export function climbs(path: string): boolean {
  return path.split('/').includes('..');
}

/** Without slashes at either end. */
export function tidyPath(path: string): string {
  // Nearly all are, and lists of thousands ask for each.
  if (!path.startsWith('/') && !path.endsWith('/')) return path;
  return path.replace(/^\/+|(?<!\/)\/+$/g, '');
}

export function leafOf(path: string): string {
  const tidy = tidyPath(path);
  return tidy.slice(tidy.lastIndexOf('/') + 1);
}

export function parentOf(path: string): string {
  if (path.includes('//')) return segmentsOf(path).slice(0, -1).join('/');
  const tidy = tidyPath(path);
  return tidy.slice(0, Math.max(0, tidy.lastIndexOf('/')));
}

/** Is the path the folder itself, or inside it? */
export function isInside(path: string, folder: string): boolean {
  const [item, place] = [tidyPath(path), tidyPath(folder)];
  return item === place || item.startsWith(`${place}/`);
}

/** Where the path leads once the item at `from` is at `to`. */
export function afterMove(path: string, from: string, to: string): string {
  return isInside(path, from) ? to + path.slice(from.length) : path;
}

/** Each of the paths once, without those that lie in another one of them. */
export function outermost(paths: readonly string[]): string[] {
  const all = new Set(paths);
  return [...all].filter((path) => {
    let around = parentOf(path);
    while (around && !all.has(around)) around = parentOf(around);
    return !around;
  });
}

/** The main page of its folder. */
export function isMainPageName(name: string): boolean {
  return MAIN_PAGE.test(name);
}

export function isHtmlName(name: string): boolean {
  return HTML_PAGE.test(name);
}

export function isWorkspaceHome(path: string): boolean {
  const segments = segmentsOf(path);
  return segments.length === 2 && isMainPageName(segments[1]!);
}

export function isFolderHome(path: string): boolean {
  const segments = segmentsOf(path);
  return segments.length > 2 && isMainPageName(segments.at(-1)!);
}

/** The segments that a path had before its item was deleted; any other path's own segments. */
export function originalSegments(path: string): string[] {
  const [workspace, trash, wrapper, ...rest] = segmentsOf(path);
  if (trash !== TRASH_FOLDER || !workspace || !wrapper) return segmentsOf(path);
  return [workspace, stripTrashWrapper(wrapper), ...rest];
}

/** A system path has a system folder among its segments, or as the name given beside it. */
export function isSystemPath(path: string, name?: string): boolean {
  return SYSTEM_FOLDER.test(path) || (name !== undefined && SYSTEM_FOLDER.test(name));
}

/** Asked for each of tens of thousands of files. Their names begin with a dot. */
const SYSTEM_FOLDER = new RegExp(
  `(?:^|/)(?:${[DATA_FOLDER, ...HIDDEN_PREFIXES].map((name) => `\\${name}`).join('|')})(?:/|$)`,
);
