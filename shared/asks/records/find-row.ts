import type { SensitiveLabel } from './doc-record.ts';

/** Why a row matched. */
export interface WhyEntry {
  /** "name", "content", "shows", "people" and others. */
  k: string;
  /** The words of the ask that were found. */
  terms?: string[];
  /** What a picture shows. */
  labels?: string[];
  /** The label is certain. */
  sure?: boolean;
  n?: number;
  date?: string;
  /** "within": the archive in which the file lies. "part": a part of the file, by its name or by how many teeth it has. */
  name?: string;
  teeth?: number;
}

/** Who is seen in a photo: surely, in one moment of a clip, or only maybe. */
export interface PeopleBand {
  band: 'might' | 'moment' | 'sure';
  names: string[];
  /** The one who is in doubt. */
  doubt?: string;
}

/** Where a file, or a copy of it, lies. No drive: on the computer itself. */
export interface FilePlace {
  drive?: string | null;
  /** The drive isn't connected now. */
  away?: boolean;
}

/** A file that a search over one's own files has found. */
export interface FindRow extends FilePlace {
  /** The file's opaque reference; unique within one answer. */
  ref: string;
  name: string;
  folder?: string;
  /** "image", "video", "pdf", "doc", "sheet", "slides", "text" and others. */
  kind?: string;
  sizeBytes?: number;
  modifiedAt?: string;
  shotAt?: string;
  snippet?: string;
  why?: WhyEntry[];
  look?: {
    tags?: string[];
    people?: string[];
    takenAt?: string;
    screenshot?: boolean;
    moment?: { atS: number };
  };
  av?: { said?: { text: string }; heard?: { group: string }; place?: string; takenAt?: string };
  near?: { via: string; code?: string; with?: string; folder?: string; name?: string };
  people?: PeopleBand;
  screenshot?: boolean;
  /** The length of a clip in seconds. */
  durS?: number;
  /** What must be looked at before the file is sent. */
  sensitive?: SensitiveLabel[];
  partial?: boolean;
  /** The one person whose paper it says that it is. */
  holder?: string;
  confirmed?: boolean;
  /** How well it matches: its text, its picture, and on the whole. */
  text?: number;
  pic?: number;
  score?: number;
  /** Its share of probability. */
  p?: number;
  known?: boolean;
  cues?: boolean;
  placed?: boolean;
  /** All places that hold a copy, its own among them. */
  copiesOn?: FilePlace[];
}

/** How many rows of an answer to show at once. */
export interface RowCut {
  shown: number;
  /** "closest" when none of them is a sure answer. */
  how: 'confident' | 'closest';
  /** What the ask named that no row has. */
  missed?: 'time' | 'attribute' | 'kind' | 'absent';
  missedWhen?: string;
  missedKind?: string;
  missedWhere?: string;
  one?: boolean;
  rest?: string;
  sure?: boolean;
  all?: boolean;
  p1?: number;
}
