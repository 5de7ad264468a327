// Searching one's own files on this computer.
import type { FindRow, RowCut } from '../../asks/records/find-row.ts';

/** One answer of a search: at once, or refined later as the event "mine-results". */
export interface MineResult {
  /** Of the keystroke that it answers. */
  seq: number;
  /** "instant", "refined", or "superseded" when it is known to be late. */
  stage: string;
  rows: FindRow[];
  complete: boolean;
  ms: number;
  engine?: string;
  cut?: RowCut;
}

export interface MineHost {
  search(query: string, seq: number, options?: { asTyped?: boolean; typed?: boolean }): Promise<MineResult>;
  /** The address of a small picture, or null. */
  thumbnail(ref: string, options?: { size?: string; atS?: number }): Promise<string | null>;
  picture?(ref: string, atS?: number): Promise<string | null>;
  /** In the system's viewer. */
  view(ref: string): Promise<void>;
  open(ref: string): Promise<void>;
  revealable?: boolean;
  reveal?(ref: string): Promise<void>;
}
