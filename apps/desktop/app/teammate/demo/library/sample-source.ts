// How a sample file is written down before it has a date.
import type { SensitiveLabel } from '#shared/asks/records/doc-record.ts';
import type { LibraryFile } from '../world/world.ts';

export interface SampleSource extends Pick<LibraryFile, 'ref' | 'folder'> {
  /** With dates in braces, as `withDates` takes them; so are text and facts. */
  name: string;
  /** As `blocksOf` reads it; a file of plain text is just this. */
  text: string;
  /** So many days ago; the last time that it was "03-18", and years before that; or "2025-03-05", whenever now is. */
  day: number | string;
  yearsBack?: number;
  /** Values that it says, by the ids of their fields, and whose they are as "party". */
  facts?: Readonly<Record<string, string>>;
  sensitive?: SensitiveLabel[];
  picture?: string;
}
