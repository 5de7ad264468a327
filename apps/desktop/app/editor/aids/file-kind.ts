// What kind of thing a file is, by the end of its name.

export type FileKind = 'page' | 'pdf' | 'image' | 'sheet' | 'video' | 'file';

/**
 * 'file' has no list because it is what remains when nothing matches.
 */
const EXTENSIONS: Readonly<Record<Exclude<FileKind, 'file'>, readonly string[]>> = {
  page: ['html', 'htm'],
  pdf: ['pdf'],
  image: ['png', 'jpg', 'jpeg', 'gif', 'webp', 'avif', 'svg'],
  sheet: ['csv', 'xls', 'xlsx', 'tsv'],
  video: ['mp4', 'mov', 'webm'],
};

/**
 * Turned round for the lookup, so 'jpg' leads straight to 'image'.
 */
const KINDS = new Map<string, FileKind>(
  Object.entries(EXTENSIONS).flatMap(([kind, names]) => names.map((name) => [name, kind as FileKind] as const)),
);

/**
 * Only the last ending counts, in any case: 'Plan.HTML' is a page, while 'a.tar.gz' and a name
 * without an ending are a 'file'.
 */
export function fileKindOf(path: string): FileKind {
  const extension = /\.([a-z\d]+)$/i.exec(path)?.[1]?.toLowerCase() ?? '';
  return KINDS.get(extension) ?? 'file';
}
