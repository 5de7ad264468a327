import type { FieldHit } from '../../records/doc-record.ts';

export interface HitEvidence {
  validated: boolean;
  /** The value stands on its label's line. */
  inline?: boolean;
  box?: boolean;
  /** The words of a label that counts only near others. */
  gated?: boolean;
}

const SOURCE: Readonly<Record<FieldHit['source'], number>> = { 'einvoice-xml': 100, acroform: 80, lines: 50 };

/** How much a hit is worth beside others of its field. */
export function scoreFor(source: FieldHit['source'], { validated, inline, box, gated }: HitEvidence): number {
  return SOURCE[source] + (validated ? 15 : 0) + (inline ? 10 : 0) - (box ? 3 : 0) - (gated ? 5 : 0);
}
