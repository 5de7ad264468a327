// The files that others have lately sent to the person, as their phone shows them at hand.
import type { TeammateAsk } from '#shared/teammate/records/asks.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { kindFamily } from '#shared/teammate/words/kind-family.ts';
import type { FileSlot } from '../../model/model-state.ts';
import { time } from '../../thread/view-model/waiting.ts';

export type RecentKind = 'image' | 'video' | 'pdf' | 'sheet' | 'deck' | 'doc' | 'other';

export interface RecentFile {
  deliveryId: string;
  askId: string;
  name: string;
  kind: RecentKind;
  url: string | null;
  /** Who has sent it. */
  fromId: string;
  fromName: string;
  /** When it was sent; 0 when nobody knows. */
  at: number;
  /**
   * The whole record is kept beside the fields drawn from it, because previewing and saving need
   * it.
   */
  file: ReceivedFile;
}

const MOST = 3;
/**
 * Lower case and without the dot, as `extensionIn` returns them. Videos and pdfs have checks of
 * their own in `kindOf`.
 */
const EXTENSIONS: Readonly<Record<'image' | 'sheet' | 'deck' | 'doc', readonly string[]>> = {
  image: ['jpg', 'jpeg', 'png', 'heic', 'gif', 'webp'],
  sheet: ['xls', 'xlsx', 'csv', 'numbers'],
  deck: ['ppt', 'pptx', 'key'],
  doc: ['doc', 'docx', 'pages', 'txt', 'rtf', 'md'],
};

/**
 * The first check that fits wins, and either the type or the ending is enough for it. "x.bin" with
 * "IMAGE/png" is an image by its type, "talk.key" without a type a deck by its ending.
 */
export function kindOf(name: string, type: string): RecentKind {
  const mime = type.toLowerCase();
  const extension = extensionIn(name);
  const ends = (kind: keyof typeof EXTENSIONS): boolean => EXTENSIONS[kind].includes(extension);
  if (mime.startsWith('image/') || ends('image')) return 'image';
  if (mime.startsWith('video/') || (extension && kindFamily('', `.${extension}`) === 'video')) return 'video';
  if (mime === 'application/pdf' || extension === 'pdf') return 'pdf';
  // Has to run before the check for documents, which takes whatever starts with "text/" and would
  // claim "text/csv".
  if (ends('sheet') || mime.includes('spreadsheet') || mime === 'text/csv') return 'sheet';
  if (ends('deck') || mime.includes('presentation')) return 'deck';
  if (ends('doc') || mime.includes('word') || mime.startsWith('text/')) return 'doc';
  return 'other';
}

/** The newest first. The same file sent twice by the same person is one. */
export function recentFiles(
  sent: readonly TeammateAsk[],
  files: Readonly<Record<string, FileSlot>>,
  most = MOST,
): RecentFile[] {
  // Deliveries already taken, so that one which several targets refer to gives a single entry.
  const deliveries = new Set<string>();
  const found = sent.flatMap((ask) =>
    ask.targets.flatMap(({ status, delivery, decidedAt, ownerId, ownerName }) => {
      const slot = delivery && status === 'sent' && !deliveries.has(delivery.id) ? files[delivery.id] : null;
      // Leaves out what is still being received, what holds an answer instead of a file, and what
      // has no name.
      if (slot?.state !== 'ready' || slot.file.answer || !slot.file.name) return [];
      deliveries.add(delivery!.id);
      const { file } = slot;
      const entry: RecentFile = {
        deliveryId: delivery!.id,
        askId: ask.id,
        name: file.name,
        kind: kindOf(file.name, file.type),
        url: file.url,
        fromId: ownerId,
        fromName: ownerName,
        at: time(decidedAt ?? ask.createdAt),
        file,
      };
      // Sender, name and size together stand for "the same file". When the size is zero or
      // missing, the delivery's own id takes its place, so two files of unknown size are not
      // merged by mistake.
      return [{ entry, same: [ownerId, file.name, delivery!.sizeBytes || delivery!.id].join('\n') }];
    }),
  );
  // Sorting comes before the filter, so the newest copy is the one that stays, and the limit comes
  // after it, so copies use up no places. `add` returns the set, which is truthy and lets a first
  // occurrence through. A negative limit counts as 0.
  const shown = new Set<string>();
  return found
    .sort((a, b) => b.entry.at - a.entry.at)
    .filter(({ same }) => !shown.has(same) && shown.add(same))
    .slice(0, Math.max(0, most))
    .map(({ entry }) => entry);
}

/** What stands on a drawn cover; empty without an ending. */
export function extLabel(name: string): string {
  return extensionIn(name).toUpperCase();
}

function extensionIn(name: string): string {
  // Tied to the end of the name, so only what follows the last dot counts: "TABLE.CSV" gives
  // "csv", "no ending" gives an empty string.
  return /\.([a-z\d]{1,5})$/i.exec(name)?.[1]?.toLowerCase() ?? '';
}
