// The terms of a programme: a folder with a markdown file for each version, "1.md", "2.md" and so on. Its first line says from
// which day it counts, and what is new in it:
//
//   <!-- 2026-03-01: Payments within ten days -->
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { CurrentTerms, TermsVersion } from '#shared/service/partners/applications.ts';

export interface Terms extends CurrentTerms {
  summary?: string;
}

/** The newest comes first. */
export function readTerms(folder: string): Terms[] {
  const files = readdirSync(folder).filter((name) => /^\d+\.md$/.test(name));
  return files.map((name) => readVersion(join(folder, name), Number.parseInt(name, 10))).sort(byVersion);
}

/** The newest one that counts already. `day` is such as "2026-03-01". */
export function termsInForce(terms: readonly Terms[], day = today()): Terms {
  return terms.find(({ effectiveDate }) => effectiveDate <= day) ?? terms.at(-1)!;
}

export function termsVersions(terms: readonly Terms[], day = today()): TermsVersion[] {
  const current = termsInForce(terms, day);
  return terms.map(({ text: _text, ...version }) => ({
    ...version,
    isCurrent: version.version === current.version,
  }));
}

function readVersion(path: string, version: number): Terms {
  const [, effectiveDate, summary, text] =
    /^<!-- (\d{4}-\d\d-\d\d)(?:: (.+))? -->\n+([\s\S]+)$/.exec(readFileSync(path, 'utf8')) ?? [];
  if (!effectiveDate || !text) throw new Error(`${path} doesn't say from which day it counts`);
  return { version, effectiveDate, text, ...(summary && { summary }) };
}

function byVersion(a: Terms, b: Terms): number {
  return b.version - a.version;
}

function today(): string {
  return new Date().toISOString().slice(0, 10);
}
