// An opened offer is still what another device says. Here each field gets its form, or is left out; a row without what a
// row needs is dropped. An offer that was cleaned before comes out as it is.
import type { SensitiveLabel } from '../../asks/records/doc-record.ts';
import type { WhyEntry } from '../../asks/records/find-row.ts';
import { TEAMMATE_LIMITS } from '../../crypto/teammate-limits.ts';
import { objectIn } from '../../values/given.ts';
import { HASH_RE, isId, isIsoTime, isRev } from '../patterns.ts';
import type { OfferCandidate, OfferPlaintext } from '../records/offers.ts';
import { sanitizeAnswer } from './answer-row.ts';
import { sanitizeChecks } from './checks.ts';
import { sanitizeFieldAsk } from './field-ask.ts';
import { clampRanges } from './ranges.ts';
import { sanitizeRemember } from './remember.ts';
import { sanitizeSent } from './sent.ts';
import { isName, isPickRef, present, shownText, wholeWithin } from './values.ts';
import { sanitizeWhich } from './which.ts';
import { sanitizeWhole } from './whole.ts';

const SNIPPET_MAX = 1000;
/**
 * Caps the reasons of a row as well as the words within one reason.
 */
const WORDS_MAX = 20;
const DECISIONS = ['set', 'options', 'single', 'none'] as const;

/** Null for what is no offer. */
export function sanitizeOffer(raw: unknown): OfferPlaintext | null {
  const offer = objectIn(raw);
  // Another version is refused outright, while an empty list of candidates is still an offer.
  if (offer.v !== 1 || !Array.isArray(offer.candidates)) return null;
  const { askId, targetId, agentDeviceId, answers, rev, rulesGen, held } = offer;
  // The cut comes before the cleaning: rows past the limit are never looked at, and a dropped row
  // isn't replaced by a later one.
  const candidates = offer.candidates
    .slice(0, TEAMMATE_LIMITS.maxMergedCandidates)
    .flatMap((row) => sanitizeCandidate(row) ?? []);
  // Fields that fail drop out without taking the offer with them. The choice in "which" is checked
  // against the cleaned candidates, so it can't point to a row that was dropped above. A duration
  // is rounded first, since 12.4 is no whole number: it comes out as 12.
  return {
    v: 1,
    askId: isId(askId) ? askId : '',
    targetId: isId(targetId) ? targetId : '',
    // One that is no id is kept as a name that no computer has, so that the list isn't taken for somebody's.
    ...(agentDeviceId !== undefined && { agentDeviceId: isId(agentDeviceId) ? agentDeviceId : '' }),
    candidates,
    ...(Array.isArray(answers) && {
      answers: answers.slice(0, TEAMMATE_LIMITS.answersMax).flatMap((row) => sanitizeAnswer(row) ?? []),
    }),
    ...present({
      fieldAsk: sanitizeFieldAsk(offer.fieldAsk),
      decision: DECISIONS.find((decision) => decision === offer.decision),
      held: isWord(held) ? held : undefined,
      rev: isRev(rev) ? rev : undefined,
      rulesGen: isRev(rulesGen) ? rulesGen : undefined,
      whole: sanitizeWhole(offer.whole),
      which: sanitizeWhich(offer.which, candidates),
      tookMs: wholeWithin(Math.round(Number(offer.tookMs)), 0, 86_400_000),
    }),
  };
}

/**
 * Ref and name are what a row needs; the rest is optional. The name is judged after its cleaning,
 * so one that only has blanks left drops the row, though blanks around a good name stay.
 */
function sanitizeCandidate(raw: unknown): OfferCandidate | null {
  const row = objectIn(raw);
  const { ref, modifiedAt, sha256, role, score, group, durS, agentDeviceId } = row;
  const name = shownText(row.name, TEAMMATE_LIMITS.fileNameMax);
  if (!isPickRef(ref) || !name.trim()) return null;
  // Checked for being a string here, so that a missing snippet stays missing and doesn't turn into
  // an empty text.
  const snippet = typeof row.snippet === 'string' ? shownText(row.snippet, SNIPPET_MAX) : undefined;
  const marked = objectIn(row.hl);
  // Marks are positions in the text that is shown, so they are clamped to the cleaned name and
  // snippet, not to the raw ones. On "the lease", nine characters long, [4, 99] becomes [4, 9].
  const hl = present({
    name: clampRanges(marked.name, name),
    snippet: clampRanges(marked.snippet, snippet ?? ''),
  });
  // Number.isFinite doesn't convert: a score sent as the text "0.8" is dropped like NaN, and
  // Number() after it merely satisfies the type.
  return {
    ref,
    name,
    ...present({
      folder: shownText(row.folder, 1024) || undefined,
      kind: shownText(row.kind, 120) || undefined,
      sizeBytes: wholeWithin(row.sizeBytes, 0, Number.MAX_SAFE_INTEGER),
      modifiedAt: isIsoTime(modifiedAt) ? modifiedAt : undefined,
      sha256: typeof sha256 === 'string' && HASH_RE.test(sha256) ? sha256 : undefined,
      snippet,
      hl: Object.keys(hl).length ? hl : undefined,
      why: sanitizeWhy(row.why),
      sent: sanitizeSent(row.sent),
      checks: sanitizeChecks(row.checks),
      remember: sanitizeRemember(row.remember),
      role: role === 'item' || role === 'option' ? role : undefined,
      group: typeof group === 'string' && group.length <= 80 && isName(group) ? group : undefined,
      score: Number.isFinite(score) ? Number(score) : undefined,
      preselect: row.preselect === true ? true : undefined,
      sensitive: sanitizeSensitive(row.sensitive),
      durS: Number.isFinite(durS) && Number(durS) >= 0 ? Number(durS) : undefined,
      partial: row.partial === true ? (true as const) : undefined,
      agentDeviceId: isId(agentDeviceId) ? agentDeviceId : undefined,
    }),
  };
}

/**
 * A reason without a proper word as its k is dropped, as nothing could be said of it. A list in
 * which all fail comes out empty, not undefined.
 */
function sanitizeWhy(raw: unknown): WhyEntry[] | undefined {
  if (!Array.isArray(raw)) return undefined;
  return raw.slice(0, WORDS_MAX).flatMap((entry) => {
    const { k, terms, labels, sure, n, date } = objectIn(entry);
    if (!isWord(k)) return [];
    return {
      k,
      ...present({
        terms: sanitizeWords(terms),
        labels: sanitizeWords(labels),
        sure: typeof sure === 'boolean' ? sure : undefined,
        n: wholeWithin(n, 0, Number.MAX_SAFE_INTEGER),
        date: shownText(date, 40) || undefined,
      }),
    };
  });
}

function sanitizeWords(raw: unknown): string[] | undefined {
  if (!Array.isArray(raw)) return undefined;
  return raw.slice(0, WORDS_MAX).flatMap((word) => shownText(word, 120).trim() || []);
}

/**
 * A record and not a list, so that the compiler asks for an entry here as soon as SensitiveLabel
 * gets another label.
 */
const LABELS: Record<SensitiveLabel, true> = {
  'tax-id': true,
  ssn: true,
  'bank-account': true,
  iban: true,
  card: true,
  'id-number': true,
  salary: true,
  secret: true,
  'student-record': true,
  medical: true,
  insurance: true,
  travel: true,
};

/** What a newer computer has found, and this one can't name, is private all the same. */
function sanitizeSensitive(raw: unknown): SensitiveLabel[] | undefined {
  // No list or an empty one means no label. A list with entries but no known one becomes "secret",
  // so the row keeps its mark; beside a known label, unknown ones are just left out. "secret" is
  // itself a known label, which keeps a second cleaning from changing the result.
  if (!Array.isArray(raw) || !raw.length) return undefined;
  const known = raw.filter((label): label is SensitiveLabel => Object.hasOwn(LABELS, String(label)));
  return known.length ? [...new Set(known)] : ['secret'];
}

/**
 * One to 40 characters, starting with a letter, then letters, digits, underscores or hyphens.
 */
function isWord(value: unknown): value is string {
  return typeof value === 'string' && /^[a-z][\w-]{0,39}$/i.test(value);
}
