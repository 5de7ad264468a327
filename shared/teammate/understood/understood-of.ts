// What the first box shows of one file: a line of it, or, if anything about it may be private, that there is one.
import type { SensitiveLabel } from '../../asks/records/doc-record.ts';
import { fold } from '../../text/fold.ts';
import type { CardKind, FirstBoxCard, UnderstoodCard } from '../records/understood.ts';
import { privateName, privatePath } from './private-names.ts';
import { privateText } from './private-text.ts';
import { PRIVATE_WORDS } from './private-words.ts';
import { firstSalient, type Span, shownLine, wordsIn } from './salient-line.ts';

/** A file, as far as it has been read. */
export interface IndexedRecord {
  id: string;
  name: string;
  path: string;
  /** The added folder in which it lies. */
  root: string;
  kind: string;
  /** It isn't on this computer. */
  cloudOnly?: boolean;
  /** When its words were read. */
  indexedAt?: string | null;
  text?: string;
  passages?: readonly Span[];
  img?: PictureReading;
  /** Of a video: the seconds whose pictures were looked at. */
  imFrames?: readonly number[];
}

export interface PictureReading {
  err?: string;
  /** How thorough it was. */
  pass?: string;
  ocr?: { text?: string };
  caption?: string;
  labels?: readonly { id: string; conf: number }[];
  /** How many it shows. */
  faces?: number;
}

export interface Gate {
  sensitive: readonly (SensitiveLabel | 'unchecked')[];
  /** Not all of the file could be checked. */
  partial: boolean;
  /** Somebody has looked for faces. */
  facesCounted: boolean;
}

export type GateCheck<Read extends IndexedRecord = IndexedRecord> = (record: Read) => Gate;
/** The words for what a picture shows, by the label's id. */
export type LabelWords = Readonly<Record<string, readonly string[]>>;

const FEWEST_WORDS_READ = 2;
const MOST_LABELS = 3;
const UNCHECKED: Gate = { sensitive: ['unchecked'], partial: true, facesCounted: false };

/** Null while nothing has been understood of it. */
export function understoodOf<Read extends IndexedRecord>(
  record: Read,
  check: GateCheck<Read>,
  labelWords?: LabelWords,
): FirstBoxCard | null {
  const kind = kindOfRecord(record);
  if (!kind || record.cloudOnly) return null;
  const understood = kind === 'doc' ? lineOf(record) : shownIn(record, kind, labelWords);
  if (!understood?.seen) return null;
  const { id, name } = record;
  const card: UnderstoodCard = { id, name, folder: folderOf(record), kind, ...understood };
  return isPrivate(record, card, gateOf(record, check)) ? { id, kind, private: true } : card;
}

type Understood = Pick<UnderstoodCard, 'why' | 'seen'>;

const KINDS: Readonly<Record<string, CardKind>> = {
  pdf: 'doc',
  doc: 'doc',
  sheet: 'doc',
  slides: 'doc',
  text: 'doc',
  image: 'picture',
  video: 'video',
};

export function kindOfRecord({ kind }: Pick<IndexedRecord, 'kind'>): CardKind | null {
  return KINDS[kind] ?? null;
}

function lineOf({ name, text, passages, indexedAt }: IndexedRecord): Understood | null {
  if (!indexedAt || !text?.trim()) return null;
  return { why: 'content', seen: firstSalient({ name, text, passages }) };
}

function shownIn({ img, imFrames }: IndexedRecord, kind: CardKind, words?: LabelWords): Understood | null {
  if (!img?.pass || img.err || (kind === 'video' && !imFrames?.length)) return null;
  const written = shownLine(img.ocr?.text ?? '');
  if (kind === 'picture' && wordsIn(written) >= FEWEST_WORDS_READ) return { why: 'image-text', seen: written };
  const caption = shownLine(img.caption ?? '');
  if (caption) return { why: 'shows', seen: caption };
  if (!words) return null;
  const best = (img.labels ?? []).toSorted((a, b) => b.conf - a.conf).slice(0, MOST_LABELS);
  return { why: 'shows', seen: best.flatMap(({ id }) => words[id]?.[0] || []).join(', ') };
}

/** The added folder's own name, and the folders below it. */
export function folderOf({ path, root }: Pick<IndexedRecord, 'path' | 'root'>): string {
  const [file, top] = [path, root].map((one) => one.replaceAll('\\', '/').replace(/\/+$/, '')) as [
    string,
    string,
  ];
  const name = top.slice(top.lastIndexOf('/') + 1);
  if (!file.startsWith(`${top}/`)) return name;
  const inside = file
    .slice(top.length + 1)
    .split('/')
    .slice(0, -1);
  return [name, ...inside].join('/');
}

/** What couldn't be checked counts as private. */
function gateOf<Read extends IndexedRecord>(record: Read, check: GateCheck<Read>): Gate {
  try {
    return check(record);
  } catch {
    return UNCHECKED;
  }
}

function isPrivate(
  { text, img }: IndexedRecord,
  { name, folder, kind, seen }: UnderstoodCard,
  gate: Gate,
): boolean {
  const caption = img?.caption ?? '';
  return (
    gate.sensitive.length > 0 ||
    gate.partial ||
    (img?.faces ?? 0) > 0 ||
    (!gate.facesCounted && !(kind === 'doc' && !img)) ||
    privateName(name) ||
    privatePath(folder) ||
    PRIVATE_WORDS.test(fold(seen)) ||
    (caption !== '' && privateName(caption)) ||
    [seen, kind === 'doc' ? text : '', img?.ocr?.text].some((one) => one && privateText(one))
  );
}
