import { canonicalJson as written } from '../../crypto/canonical-json.ts';

/** The one form in which the log's signed data is written. Fails for what has none, and drops nothing silently. */
export function canonicalJson(value: unknown): string {
  check(value);
  return written(value);
}

function check(value: unknown): void {
  if (value === null || typeof value === 'string' || typeof value === 'boolean') return;
  if (typeof value === 'number') {
    if (!Number.isFinite(value)) throw new Error('canonicalJson: non-finite number');
  } else if (Array.isArray(value)) {
    // By its length: a hole is an absent value, too.
    for (let at = 0; at < value.length; at++) check(value[at]);
  } else if (typeof value === 'object') {
    for (const member of Object.values(value)) if (member !== undefined) check(member);
  } else {
    throw new Error(`canonicalJson: unsupported ${typeof value}`);
  }
}
