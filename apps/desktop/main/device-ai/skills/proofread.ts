// Proofreading as a task for a model: numbered paragraphs in, issues with exact quotes out.

import { firstJson } from '#shared/device-ai/first-json.ts';
import type { ProofIssue } from '#shared/documents/tool-commands.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { listIn, objectIn } from '#shared/values/given.ts';

export interface ProofBlock {
  key: string;
  text: string;
}

const PROOF_MAX_BLOCKS = 60;
const PROOF_MAX_CHARS = 12_000;
const MOST_ISSUES = 60;

/**
 * The numbers in the text are places in `kept`, not in what was given: when the second of three
 * entries has no key, the third is written as [2]. `readIssues` needs this same `kept` to get from
 * a number back to a key.
 */
export function proofInput(blocks: unknown): { text: string; kept: ProofBlock[] } {
  const kept: ProofBlock[] = [];
  let used = 0;
  for (const entry of listIn(blocks).slice(0, PROOF_MAX_BLOCKS)) {
    const { key, text } = objectIn(entry);
    const block = {
      key: typeof key === 'string' ? key.slice(0, 40) : '',
      text: typeof text === 'string' ? oneLine(text) : '',
    };
    if (!block.key || !block.text) continue;
    used += block.text.length;
    // A paragraph is never cut. The one that goes over the limit ends the list, even if a shorter
    // one after it would still fit.
    if (used > PROOF_MAX_CHARS) break;
    kept.push(block);
  }
  return { text: kept.map(({ text }, at) => `[${at + 1}] ${text}`).join('\n'), kept };
}

/** Only issues whose words stand in their paragraph. */
export function readIssues(reply: string, kept: readonly ProofBlock[]): ProofIssue[] {
  const answer = firstJson(reply);
  const issues = new Map<string, ProofIssue>();
  // The model may answer with the bare list or with an object around it.
  for (const entry of Array.isArray(answer) ? answer : listIn(objectIn(answer).issues)) {
    const raw = objectIn(entry);
    const text = (value: unknown) => (typeof value === 'string' ? value.trim() : '');
    // Numbers start at 1. A 0 looks up place -1 and a missing number looks up NaN; both find no
    // paragraph, and the issue is skipped below.
    const block = kept[Number(raw.p ?? raw.paragraph) - 1];
    const [original, suggestion] = [text(raw.original), text(raw.suggestion)];
    if (!block || !original || !suggestion || original === suggestion) continue;
    // The quote must match the paragraph exactly, capitals included, as `proofInput` sent it on
    // one line.
    if (original.length > 200 || suggestion.length > 240 || !block.text.includes(original)) continue;
    const key = `${block.key}\n${original}`;
    if (issues.has(key)) continue;
    issues.set(key, {
      key: block.key,
      original,
      suggestion,
      reason: text(raw.reason).slice(0, 160),
      kind: kindOf(text(raw.kind).toLowerCase(), original, suggestion),
    });
    if (issues.size === MOST_ISSUES) break;
  }
  return [...issues.values()];
}

/** One word that becomes a similar one was misspelled, whatever the model calls it. */
function kindOf(kind: string, original: string, suggestion: string): string {
  if (/spell|typo|orthogra/.test(kind)) return 'spelling';
  if (kind) return kind.replace(/[^a-z-]/g, '').slice(0, 24) || 'grammar';
  // With no kind given, white space decides: "teh" to "the" is spelling, "It leave" to "It leaves"
  // is grammar.
  return /\s/.test(original + suggestion) ? 'grammar' : 'spelling';
}
