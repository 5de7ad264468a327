// Where an upload lands, as the dialog says it and as it is carried out.

import { byteSize, ROUND_SIZE } from '#shared/files/byte-size.ts';
import { segmentsOf } from '#shared/files/drive-path.ts';
import { decoded } from '#shared/text/decoded.ts';
import { toBcp47 } from '../../../core/words/locales.ts';
import { detectLocale } from '../../../core/words/translate.ts';
import { freeNames } from '../free-name.ts';
import type { UploadInput } from '../upload-jobs.ts';
import { intermediateDirPaths, type PickedFiles, type UploadSelection } from './pick-files.ts';

export interface UploadDestination {
  /** The folder that the upload goes into; none for the workspace itself. */
  activeParentPath: string | null;
  workspaceSlug: string;
}

export interface UploadPlan {
  /** The folder that the paths of `inputs` and `emptyFolders` begin at. */
  parentPath: string;
  inputs: UploadInput[];
  emptyFolders: string[];
  /** The uploaded folder; for loose files the folder that they go into. */
  folderPath: string;
}

/** A folder never mixes with one that is there already: it gets a free name. `taken` are the names in the parent. */
export function uploadPlan(
  { selection, rawFiles, folders }: PickedFiles,
  destination: UploadDestination,
  taken: readonly string[],
): UploadPlan {
  const parentPath = parentOfUpload(destination);
  const nameOf = freeNames(taken);
  const isFolder = selection.isDirectoryPick;
  const folder = isFolder ? nameOf(folderNameAt(selection, destination)) : '';
  const landing = (path: string): string => {
    if (isFolder) return `${folder}/${path}`;
    const [top = '', ...below] = path.split('/');
    return below.length > 0 ? [nameOf(top), ...below].join('/') : path;
  };
  const files = selection.files.map(({ relativePath }) => relativePath);
  const filled = new Set([...files, ...folders].flatMap(intermediateDirPaths));
  const empty = folders.filter((path) => !filled.has(path));
  return {
    parentPath,
    inputs: rawFiles.map((file, place) => ({ file, relPath: landing(files[place]!) })),
    emptyFolders: empty.map((path) => (isFolder || path.includes('/') ? landing(path) : nameOf(path))),
    folderPath: isFolder ? `${parentPath}/${folder}` : parentPath,
  };
}

/** The path that the person reads before the upload. */
export function landingPreview(
  selection: UploadSelection | null,
  destination: UploadDestination,
  taken: readonly string[] = [],
): string {
  if (!selection) return '';
  const name = folderNameAt(selection, destination);
  return `${parentOfUpload(destination)}/${selection.isDirectoryPick ? freeNames(taken)(name) : name}`;
}

/** The destination in words: the workspace by its name, a folder by its path below it. */
export function destinationLabel(activeParentPath: string | null, rootLabel: string): string {
  const below = segmentsOf(activeParentPath ?? '').slice(1);
  return below.length > 0 ? below.map(decoded).join(' / ') : rootLabel;
}

/** Lower-case letters, digits and single hyphens. */
export function slugify(name: string): string {
  return name
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');
}

export function formatBytes(n: number): string {
  return byteSize(n, ROUND_SIZE, toBcp47(detectLocale()));
}

function parentOfUpload({ activeParentPath, workspaceSlug }: UploadDestination): string {
  return activeParentPath?.replace(/\/$/, '') || workspaceSlug;
}

const OTHER_LETTERS = /(?![a-z\d])[\p{L}\p{M}\p{N}]/iu;

/** At the top of a workspace, a folder's name becomes a part of addresses. One that would lose letters stays whole. */
function folderNameAt(
  { name, isDirectoryPick }: UploadSelection,
  { activeParentPath }: UploadDestination,
): string {
  const isAddress = isDirectoryPick && !activeParentPath && !OTHER_LETTERS.test(name);
  return (isAddress && slugify(name)) || name;
}
