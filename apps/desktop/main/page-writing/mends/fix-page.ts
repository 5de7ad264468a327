// Answers what the page checks find, without a model. A mend stays only when it takes away what it is for and brings
// nothing new.
import type { ValidationFinding, ValidationReport } from '../checks/rule.ts';
import { runValidation } from '../checks/validation.ts';
import { DETERMINISTIC_FIXERS } from './fixers.ts';

export interface FixOutcome {
  html: string;
  fixedRules: string[];
  remaining: ValidationFinding[];
  ok: boolean;
}

type Warn = (line: string) => void;

/** Never fails: what can't be mended stays as it is. */
export function fixPageOffline(html: string, pagePath: string, warn: Warn = () => {}): string {
  const path = cleanPagePath(pagePath);
  try {
    const report = runValidation({ path, content: html, ext: 'html' });
    return report.ok ? html : applyDeterministicFixes(html, path, report).html;
  } catch (error) {
    const message = error instanceof Error ? error.message : String(error);
    warn(`[page-validate] edit failed path=${path}: ${message.slice(0, 120)}`);
    return html;
  }
}

export function applyDeterministicFixes(html: string, path: string, report: ValidationReport): FixOutcome {
  const check = (content: string) => runValidation({ path, content, ext: 'html' });
  // Taken from the first report and not extended later, so each mend is measured against the
  // faults the page came with.
  const known = new Set(report.findings.map(keyOf));
  const count = ({ findings }: ValidationReport, rule: string) =>
    findings.filter((finding) => finding.rule === rule).length;
  let current = html;
  const fixedRules: string[] = [];
  for (const { rule, apply } of DETERMINISTIC_FIXERS) {
    // Counted in the first report, not in the page as mended so far. With three findings, a mend
    // that leaves two may stay; one that leaves three is dropped.
    const before = count(report, rule);
    // A fixer that throws gives null, and the loop goes on to the next with the page as it was.
    const mended = before > 0 ? attempt(() => apply(current)) : null;
    if (!mended || mended === current) continue;
    // The whole page is checked again, because a mend for one rule can break another.
    const after = check(mended);
    if (count(after, rule) >= before || after.findings.some((finding) => !known.has(keyOf(finding)))) continue;
    current = mended;
    fixedRules.push(rule);
  }
  // With no mend kept, the first report still describes the page and a further check is saved.
  const { findings, ok } = fixedRules.length > 0 ? check(current) : report;
  return { html: current, fixedRules, remaining: findings, ok };
}

/**
 * Findings with the same rule and message share a key, so one that comes up again elsewhere in the
 * page is not taken as new.
 */
const keyOf = ({ rule, message }: ValidationFinding) => `${rule}\n${message}`;

function attempt(mend: () => string): string | null {
  try {
    return mend();
  } catch {
    return null;
  }
}

/** For reports and the log. */
function cleanPagePath(path: unknown): string {
  // Runs of white space, line breaks included, become one space, which keeps a log entry on one
  // line. Null gives an empty text.
  return String(path ?? '')
    .replace(/^\/+/, '')
    .replace(/\s+/g, ' ')
    .slice(0, 200);
}
