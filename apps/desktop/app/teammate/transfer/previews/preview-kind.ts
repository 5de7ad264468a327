// Which files the thread shows small pictures of. What a browser can't draw safely, or only slowly, has none.
import { extensionOf } from '#shared/files/file-kind.ts';
import { baseType, isShownPicture } from '../blob-types.ts';

export type PreviewKind = 'pdf' | 'image' | 'text' | 'doc';

const MIB = 1_048_576;
export const PREVIEW_LIMITS: Record<PreviewKind, number> = {
  pdf: 50 * MIB,
  image: 30 * MIB,
  text: 20 * MIB,
  doc: 20 * MIB,
};

const words = (text: string) => new Set(text.split(' '));
/** Keys, passwords and programs. */
const NEVER_EXT = words(
  'pem key p12 pfx kdbx env asc gpg ovpn exe msi bat cmd com ps1 sh vbs scr lnk url desktop',
);
const IMAGE_EXT = words('png jpg jpeg jfif gif webp avif bmp ico');
const TEXT_EXT = words(
  'txt text md markdown csv tsv json jsonl log xml yaml yml toml ini srt vtt rst tex ics vcf eml html htm css js ts py sql',
);
const DOCX = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document';
/** What services call a file whose type nobody knows. */
const NOTHING_SAID = ['application/octet-stream', ''];

/**
 * Extension and type must both speak for a kind, and an extension in NEVER_EXT wins over them:
 * server.pem sent as text/plain gets null. A size that is NaN, infinite, zero or negative gets
 * null as well.
 */
export function previewKind(type: unknown, name: string, size: number): PreviewKind | null {
  const extension = extensionOf(name);
  if (!Number.isFinite(size) || size <= 0 || NEVER_EXT.has(extension)) return null;
  const kind = kindOf(baseType(type), extension);
  // The limit itself still passes: a pdf of exactly 50 MiB is shown, one byte more is not.
  return kind && size <= PREVIEW_LIMITS[kind] ? kind : null;
}

function kindOf(type: string, extension: string): PreviewKind | null {
  if (type === 'application/pdf' && extension === 'pdf') return 'pdf';
  if (isShownPicture(type) && IMAGE_EXT.has(extension)) return 'image';
  // Without a telling type the extension decides, so notes.md with an empty type is text.
  if ((type.startsWith('text/') || NOTHING_SAID.includes(type)) && TEXT_EXT.has(extension)) return 'text';
  // A docx is a zip archive inside, so a sender that looks at the bytes may call it
  // application/zip.
  return extension === 'docx' && [DOCX, ...NOTHING_SAID, 'application/zip'].includes(type) ? 'doc' : null;
}
