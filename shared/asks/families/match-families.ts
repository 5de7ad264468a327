// Finds the kinds of paper that an ask or a file name speaks of, in all languages at once, at every keystroke.

import type { FamilyHit } from '../records/family-hit.ts';
import type { WarmStep } from '../words/warm-steps.ts';
import { type AliasGroup, defs } from './all-families.ts';
import { plainQuotes } from './doc-family.ts';
import { type GroupPlan, keyOf, type PreparedAlias, planGroup, prepareAlias } from './plan.ts';
import { scanAt, scanGroup, wrapPart } from './scan.ts';

interface CompiledGroup {
  plan: GroupPlan;
  /**
   * Stands in the order of plan.parts, because the table of starts refers to patterns by their
   * index.
   */
  patterns: RegExp[];
}

const PREPARE_CHUNK = 400;
/**
 * Engines such as V8 compile a pattern separately for one-byte and two-byte strings, so each kind
 * needs a text of its own.
 */
const WARM_SUBJECTS = [
  { label: 'one-byte', text: 'please send the signed lease, three bank statements and the invoice from march' },
  { label: 'two-byte', text: 'gửi hợp đồng thuê nhà, sao kê ngân hàng và hóa đơn điện tháng 3' },
] as const;

const PREPARED = new Map<AliasGroup, PreparedAlias[]>();
const PLANS = new Map<AliasGroup, GroupPlan>();
/**
 * Keyed by style and part number, which holds only while each style has a single group.
 */
const PATTERNS = new Map<string, RegExp>();
let compiled: CompiledGroup[] | undefined;

/** The names of document families in a text, from left to right, none overlapping. Offsets are those of the composed text. */
export function matchFamilies(typed: string): FamilyHit[] {
  // Several readers look at the same ask.
  if (last?.typed !== typed) last = { typed, hits: freshMatches(typed) };
  // Copies keep a caller that changes a hit from altering the remembered result.
  return last.hits.map((hit) => ({ ...hit }));
}

let last: { typed: string; hits: FamilyHit[] } | undefined;

function freshMatches(typed: string): FamilyHit[] {
  const text = typed.normalize('NFC');
  const lower = plainQuotes(text.toLowerCase());
  // When lowercasing changes the length, offsets no longer fit the composed text, and hits then
  // carry the lowercase name and its offsets.
  const keepsOffsets = lower.length === text.length;
  const hits: FamilyHit[] = [];
  for (const { plan, patterns } of compiledGroups()) {
    const report = (match: RegExpExecArray): void => {
      const name = match[1]!;
      const known = plan.info.get(keyOf(name));
      if (!known) return;
      // The match may begin with an Arabic article or prefix letter, so the name's own place
      // within it is added.
      const start = match.index + match[0].indexOf(name);
      const end = start + name.length;
      hits.push({ ...known, text: keepsOffsets ? text.slice(start, end) : name, start, end });
    };
    if (plan.starts) scanAt(lower, plan.starts, patterns, report);
    else scanGroup(lower, patterns, report);
  }
  // At one start the longer hit comes first, and the filter then drops what overlaps it: of 0–17
  // and 0–12 the second goes, while a hit starting at 17 stays.
  hits.sort((a, b) => a.start - b.start || b.end - a.end);
  let end = 0;
  return hits.filter((hit) => {
    if (hit.start < end) return false;
    end = hit.end;
    return true;
  });
}

/** Steps that make ready in idle time what the first match would otherwise wait for. */
export function* _familyWarmSteps(): Generator<WarmStep> {
  if (compiled) return;
  yield { run: defs, label: 'family:groups' };
  for (const group of defs()) {
    const name = `family:${group.style}`;
    for (let from = 0; from < group.aliases.length; from += PREPARE_CHUNK) {
      // Each step prepares names up to a total, not a number of further ones: 900 names take steps
      // up to 400, 800 and 1200, the last ending at 900.
      yield { run: () => prepare(group, from + PREPARE_CHUNK), label: `${name}:prepare` };
    }
    yield { run: () => planOf(group), label: `${name}:plan` };
    for (let part = 0; part < planOf(group).parts.length; part++) {
      for (const { label, text } of WARM_SUBJECTS) {
        const run = (): void => runThrough(patternOf(planOf(group), part), text);
        yield { run, label: `${name}:${part}:${label}` };
        yield { run, label: `${name}:${part}:${label}:again` };
      }
    }
  }
  // Fills compiled from the cached plans and patterns, after which a new run of the generator
  // yields nothing.
  yield { run: compiledGroups, label: 'family:done' };
}

function compiledGroups(): CompiledGroup[] {
  compiled ??= defs().map((group) => {
    const plan = planOf(group);
    return { plan, patterns: plan.parts.map((_, part) => patternOf(plan, part)) };
  });
  return compiled;
}

function planOf(group: AliasGroup): GroupPlan {
  let plan = PLANS.get(group);
  if (!plan) {
    plan = planGroup(group, prepare(group, group.aliases.length));
    PLANS.set(group, plan);
  }
  return plan;
}

/** Prepares the names of a group up to a count. */
function prepare(group: AliasGroup, count: number): PreparedAlias[] {
  const prepared = PREPARED.get(group) ?? [];
  PREPARED.set(group, prepared);
  if (PLANS.has(group)) return prepared;
  // Continues after the names already prepared, so a match that comes in mid-warm-up does the
  // rest, and a later step with a smaller count adds nothing.
  for (const { alias } of group.aliases.slice(prepared.length, count)) prepared.push(prepareAlias(alias));
  return prepared;
}

function patternOf(plan: GroupPlan, part: number): RegExp {
  const name = `${plan.style}:${part}`;
  let pattern = PATTERNS.get(name);
  if (!pattern) {
    // Sticky exactly when the plan has a table of starts, in step with the scanner that
    // freshMatches picks.
    pattern = wrapPart(plan.style, plan.parts[part]!, plan.starts !== undefined);
    PATTERNS.set(name, pattern);
  }
  return pattern;
}

function runThrough(pattern: RegExp, text: string): void {
  pattern.lastIndex = 0;
  // Ends on no match and also on an empty one, which would leave lastIndex in place and loop
  // forever.
  while (pattern.exec(text)?.[0]) {
    // Only the running counts.
  }
  pattern.lastIndex = 0;
}
