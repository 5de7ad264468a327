/*
 * Chooses the form of preview for a file from its stated kind and the extension of its name. Video
 * is tested first, then the table in its order, and whatever matches nowhere is shown as text.
 */
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { kindFamily } from '#shared/teammate/words/kind-family.ts';

export type PreviewFamily = 'video' | 'audio' | 'image' | 'page' | 'text';

const EXTENSION = /\.([a-z\d]{1,5})$/i;
const words = (text: string): ReadonlySet<string> => new Set(text.split(' '));
const FAMILIES: readonly [
  family: PreviewFamily,
  kinds: ReadonlySet<string>,
  extensions: ReadonlySet<string>,
][] = [
  ['audio', words('audio'), words('m4a mp3 wav aac ogg')],
  ['image', words('image'), words('jpg jpeg png heic gif webp tif tiff')],
  ['page', words('pdf doc sheet slides'), words('pdf doc docx xls xlsx ppt pptx key pages numbers')],
];

/** What a file looks like at a larger size. */
export function previewKind({ kind = '', name }: Pick<FindRow, 'kind' | 'name'>): PreviewFamily {
  const said = kind.toLowerCase();
  // The last extension counts: "a.tar.gz" gives "gz". A name without one gives an empty string,
  // which is in none of the sets.
  const extension = (EXTENSION.exec(name)?.[1] ?? '').toLowerCase();
  if (said === 'video' || isVideoExt(extension)) return 'video';
  // Either sign is enough, and the earlier family wins: kind "pdf" with a name in ".png" is an
  // image.
  const found = FAMILIES.find(([, kinds, extensions]) => kinds.has(said) || extensions.has(extension));
  return found?.[0] ?? 'text';
}

function isVideoExt(extension: string): boolean {
  return extension !== '' && kindFamily('', `.${extension}`) === 'video';
}
