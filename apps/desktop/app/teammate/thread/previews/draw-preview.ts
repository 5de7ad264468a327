// Draws the small face of a file that has arrived, or of one of the person's own: its first lines, its first page, the
// picture itself, or what the computer's own program shows of it.
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { type PreviewKind, previewKind } from '../../transfer/previews/preview-kind.ts';
import { isThumbDataUrl } from '../../transfer/previews/remembered-pictures.ts';
import { type TextHead, textHead } from '../../transfer/previews/text-head.ts';

export type DrawKind = PreviewKind | 'os';

export type PreviewEntry =
  | { kind: 'os'; url: string; aspect?: number }
  | { kind: 'doc' | 'text'; head: TextHead; url?: undefined }
  /** The picture is at the file's own address, which isn't the preview's to release. */
  | { kind: 'image'; aspect: number; url?: undefined }
  | { kind: 'pdf'; url: string; pages: number; aspect: number };

type PreviewHost = Pick<TeammateHost, 'receivedThumbnail'>;

const HEAD = { maxLines: 9, maxChars: 2048, maxLine: 80 };
const PAGE_BOX = 180;

/** What the page can draw itself, it does; for the rest there may be a program beside it. Null where nobody can. */
export function drawKind(file: ReceivedFile | null, host: PreviewHost): DrawKind | null {
  if (!file || file.answer || file.entries) return null;
  const kind = file.bytes || file.url ? previewKind(file.type, file.name, file.sizeBytes) : null;
  return kind ?? (file.savedPath && host.receivedThumbnail ? 'os' : null);
}

/** Null for a file that has no face after all. */
export async function draw(
  file: ReceivedFile,
  kind: DrawKind,
  host: PreviewHost,
): Promise<PreviewEntry | null> {
  switch (kind) {
    case 'os': {
      const url = await host.receivedThumbnail?.(file);
      if (!isThumbDataUrl(url)) return null;
      const aspect = await aspectOf(url);
      return aspect ? { kind, url, aspect } : { kind, url };
    }
    case 'image': {
      const aspect = file.url && (await aspectOf(file.url));
      return aspect ? { kind, aspect } : null;
    }
    case 'doc': {
      const { docxHead } = await import('./docx-text.ts');
      return withLines(kind, docxHead(await bytesOf(file), HEAD));
    }
    case 'text':
      return withLines(kind, textHead(await bytesOf(file), HEAD));
    case 'pdf': {
      const [bytes, { pdfFirstPage }] = await Promise.all([bytesOf(file), import('../../pdf/first-page.ts')]);
      return { kind, ...(await pdfFirstPage(bytes, PAGE_BOX)) };
    }
  }
}

/** A computer's own program gives an address in place of the bytes. */
export async function bytesOf({ bytes, url }: ReceivedFile): Promise<Uint8Array<ArrayBuffer>> {
  if (bytes) return bytes();
  const answer = url ? await fetch(url) : null;
  if (!answer?.ok) throw new Error(`the file can't be read (${answer?.status ?? 'no address'})`);
  return new Uint8Array(await answer.arrayBuffer());
}

function withLines(kind: 'doc' | 'text', head: TextHead | null): PreviewEntry | null {
  return head?.lines.length ? { kind, head } : null;
}

/** Width by height; null for what is no picture. */
async function aspectOf(url: string): Promise<number | null> {
  const picture = new Image();
  picture.src = url;
  try {
    await picture.decode();
  } catch {
    return null;
  }
  return picture.naturalWidth / picture.naturalHeight || null;
}
