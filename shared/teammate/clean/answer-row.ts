/*
 * Turns one answer row as received into the form that the offer keeps, or null when it can't be
 * used. The field, both refs and the value must pass, or the whole row goes; the optional details
 * are checked one by one and left out singly. Texts are cleaned before the span is measured
 * against them, so the span that comes out fits the context beside it.
 */
import { fieldDef } from '../../asks/fields/field-table.ts';
import { TEAMMATE_LIMITS } from '../../crypto/teammate-limits.ts';
import { objectIn } from '../../values/given.ts';
import { isId } from '../patterns.ts';
import type { OfferAnswer } from '../records/offers.ts';
import { sanitizeChecks } from './checks.ts';
import { clampRanges } from './ranges.ts';
import { cutText, isName, isPickRef, present, shownText, wholeWithin } from './values.ts';

const CONTEXT_MAX = 400;
const EVIDENCE_MAX = 8;

/** A value that was found, with the line that shows it; null when it can't be shown as one. */
export function sanitizeAnswer(raw: unknown): OfferAnswer | null {
  const row = objectIn(raw);
  const { aref, ref, value, docDate, partyMatch, agentDeviceId } = row;
  const field = fieldDef(row.fieldId);
  if (!field || !isPickRef(aref) || !isPickRef(ref)) return null;
  // A value that is too long for its field is refused, not cut: a shortened number would be a
  // wrong answer.
  if (typeof value !== 'string' || value.length > field.maxLen || !isName(value)) return null;
  const context = shownText(row.context, CONTEXT_MAX);
  // One span goes in as a list of one. When nothing of it is left, the value becomes its own
  // context: [50, 60] on "EIN 12-3456789" ends as "12-3456789" with [0, 10].
  const [span] = clampRanges([row.span], context) ?? [];
  const alsoOn = wordsIn(row.alsoOn, TEAMMATE_LIMITS.deviceNameMax);
  const evidence = wordsIn(row.evidence, 40);
  return {
    aref,
    fieldId: field.id,
    value,
    ref,
    sourceName: shownText(row.sourceName, TEAMMATE_LIMITS.fileNameMax),
    ...(span ? { context, span } : { context: value, span: [0, value.length] }),
    agreeing: wholeWithin(row.agreeing, 0, 999) ?? 1,
    ...present({
      docDate: typeof docDate === 'string' && /^\d{4}-\d\d-\d\d$/.test(docDate) ? docDate : undefined,
      label: shownText(row.label, 120).trim() || undefined,
      party: shownText(row.party, 120).trim() || undefined,
      partyMatch: typeof partyMatch === 'string' && /^[a-z-]{1,20}$/.test(partyMatch) ? partyMatch : undefined,
      branch: shownText(row.branch, 120).trim() || undefined,
      page: wholeWithin(row.page, 1, 10_000),
      validated: typeof row.validated === 'boolean' ? row.validated : undefined,
      evidence: evidence.length ? evidence : undefined,
      checks: sanitizeChecks(row.checks),
      requesterKnown: row.requesterKnown === true ? (true as const) : undefined,
      sensitive: row.sensitive ? (true as const) : undefined,
      agentDeviceId: isId(agentDeviceId) ? agentDeviceId : undefined,
      computer:
        typeof row.computer === 'string' ? shownText(row.computer, TEAMMATE_LIMITS.deviceNameMax) : undefined,
      alsoOn: alsoOn.length ? alsoOn : undefined,
      conflict: row.conflict === true ? (true as const) : undefined,
    }),
  };
}

function wordsIn(raw: unknown, most: number): string[] {
  if (!Array.isArray(raw)) return [];
  // The cap counts entries before the check, so unusable ones use up places. It holds for alsoOn
  // as well as for evidence.
  return raw.slice(0, EVIDENCE_MAX).flatMap((word) => (isName(cutText(word, most)) ? cutText(word, most) : []));
}
