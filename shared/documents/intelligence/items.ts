// What is proposed about a page: a change to make, or an issue with the places where it shows. Whatever an answer holds
// becomes a valid record within these limits here, or nothing.

import { oneLine } from '../../text/one-line.ts';
import { listIn } from '../../values/given.ts';
import { isRecord } from '../../values/is-record.ts';
import type { LinkPair } from '../linked/pairs.ts';
import { findPlaces } from '../linked/places.ts';

/** What the service can be asked for. */
export const PAGE_INTEL_JOB_IDS = ['start', 'next-step', 'semantic-check', 'look'] as const;
export type PageIntelJobId = (typeof PAGE_INTEL_JOB_IDS)[number];

/** Characters, or entries of a list. */
export const PAGE_INTEL_LIMITS = {
  title: 120,
  detail: 400,
  spot: 200,
  spots: 4,
  prompt: 600,
  label: 60,
  find: 1000,
  replace: 1000,
  edits: 8,
  linkValues: 20,
  /** Of one value; its anchors, too. */
  linkSpots: 8,
  linkPairs: 40,
} as const;

export interface PageIntelItem {
  id: string;
  /** The service's job, or "name", "page-check" and "page-error" for what the program found itself. */
  job: PageIntelJobId | 'name' | 'page-check' | 'page-error';
  type: 'change' | 'issue';
  title: string;
  detail?: string;
  /** Of an issue; "medium" when it says nothing. */
  severity?: 'high' | 'medium' | 'low';
  /** Words of the page where it shows. */
  spots?: string[];
  change?: PageIntelChange;
  scope?: PageIntelScope;
  category?: string;
}

export type PageIntelChange =
  | { kind: 'replace'; edits: { find: string; replace: string }[]; prompt: string }
  | { kind: 'ai-edit'; prompt: string }
  | { kind: 'link'; link: LinkPlan; prompt: string }
  | { kind: 'rename'; path: string; name: string; title: string; prompt: string };

export interface LinkPlan {
  values: LinkValue[];
  pairs: LinkPair[];
}

/** One fact, and how the page writes it. */
export interface LinkValue {
  label: string;
  spots: string[];
  /** Phrases in which those spots are meant, and not elsewhere. */
  near?: string[];
}

export type PageIntelScope = { kind: 'deck' } | { kind: 'slide'; slide: number };

export function normalizePageIntelSuggestion(raw: unknown): PageIntelItem | null {
  if (!isRecord(raw)) return null;
  const job = PAGE_INTEL_JOB_IDS.find((id) => id === raw.job);
  const title = clean(raw.title, PAGE_INTEL_LIMITS.title);
  const { id, type } = raw;
  if (!job || !title || typeof id !== 'string' || !/^[a-z\d-]{6,64}$/.test(id)) return null;
  if (type !== 'change' && type !== 'issue') return null;
  const item: PageIntelItem = { id, job, type, title };
  const detail = clean(raw.detail, PAGE_INTEL_LIMITS.detail);
  if (detail) item.detail = detail;
  const severity = SEVERITIES.find((known) => known === raw.severity);
  if (type === 'issue' && severity) item.severity = severity;
  const spots = listIn(raw.spots)
    .map((spot) => clean(spot, PAGE_INTEL_LIMITS.spot))
    .filter(Boolean)
    .slice(0, PAGE_INTEL_LIMITS.spots);
  if (spots.length) item.spots = spots;
  const change = normalizePageIntelChange(raw.change);
  if (change) item.change = change;
  const scope = normalizePageIntelScope(raw.scope);
  if (scope) item.scope = scope;
  if (typeof raw.category === 'string' && /^[a-z][a-z-]{1,23}$/.test(raw.category))
    item.category = raw.category;
  return type === 'change' && !change ? null : item;
}

/** A change that comes to nothing is asked of Vyr in words, where there are some. */
export function normalizePageIntelChange(raw: unknown): PageIntelChange | null {
  if (!isRecord(raw)) return null;
  const prompt = clean(raw.prompt, PAGE_INTEL_LIMITS.prompt);
  const inWords: PageIntelChange | null = prompt ? { kind: 'ai-edit', prompt } : null;
  if (raw.kind === 'ai-edit') return inWords;
  if (raw.kind === 'replace') {
    const given = listIn(raw.edits).filter(isRecord);
    // Cut texts would leave a paragraph half new and half old.
    if (given.some(isTooLong)) return inWords;
    const edits = given
      .map(({ find, replace }) => ({
        find: exact(find, PAGE_INTEL_LIMITS.find),
        replace: exact(replace, PAGE_INTEL_LIMITS.replace),
      }))
      .filter(({ find, replace }) => find.trim() && find !== replace)
      .slice(0, PAGE_INTEL_LIMITS.edits);
    return edits.length ? { kind: 'replace', edits, prompt } : inWords;
  }
  if (raw.kind !== 'link') return null;
  const link = linkPlanOf(raw.link);
  return link.values.length || link.pairs.length ? { kind: 'link', link, prompt } : inWords;
}

export function linkPlanOf(raw: unknown): LinkPlan {
  const { values, pairs } = isRecord(raw) ? raw : {};
  return {
    values: listIn(values)
      .filter(isRecord)
      .map(linkValueOf)
      .filter(({ label, spots }) => label && spots.length)
      .slice(0, PAGE_INTEL_LIMITS.linkValues),
    pairs: listIn(pairs)
      .filter(isRecord)
      .map(linkPairOf)
      .filter(({ a, b }) => a && b && a !== b)
      .slice(0, PAGE_INTEL_LIMITS.linkPairs),
  };
}

/** Perhaps without a spot; then it is of no use. */
export function linkValueOf(raw: Record<string, unknown>): LinkValue {
  const cut = (value: unknown) => exact(value, PAGE_INTEL_LIMITS.spot).trim();
  const spots = new Set<string>();
  const anchors = new Set<string>();
  for (const entry of listIn(raw.spots)) {
    const spot = cut(isRecord(entry) ? entry.value : entry);
    if (!spot) continue;
    spots.add(spot);
    const near = isRecord(entry) ? cut(entry.near) : '';
    if (near && near !== spot) anchors.add(near);
  }
  for (const near of listIn(raw.near).map(cut)) if (near) anchors.add(near);
  const kept = [...spots].slice(0, PAGE_INTEL_LIMITS.linkSpots);
  const near = [...anchors]
    .filter((anchor) => kept.some((spot) => isInAnchor(spot, anchor)))
    .slice(0, PAGE_INTEL_LIMITS.linkSpots);
  return { label: clean(raw.label, PAGE_INTEL_LIMITS.label), spots: kept, ...(near.length && { near }) };
}

/** "deck", "slide 7" or a record of the same; nothing for a slide that there isn't. */
export function normalizePageIntelScope(
  raw: unknown,
  slides = Number.POSITIVE_INFINITY,
): PageIntelScope | undefined {
  const kind = isRecord(raw) ? raw.kind : raw;
  if (kind === 'deck') return { kind };
  const written = typeof raw === 'string' ? /^\s*slide\s*(\d{1,3})\s*$/i.exec(raw)?.[1] : undefined;
  const slide = written ? Number(written) : isRecord(raw) && kind === 'slide' ? raw.slide : undefined;
  return typeof slide === 'number' && Number.isInteger(slide) && slide >= 1 && slide <= slides
    ? { kind: 'slide', slide }
    : undefined;
}

const SEVERITIES = ['high', 'medium', 'low'] as const;

function linkPairOf({ a, b, la, lb }: Record<string, unknown>): LinkPair {
  const pair: LinkPair = { a: clean(a, PAGE_INTEL_LIMITS.spot), b: clean(b, PAGE_INTEL_LIMITS.spot) };
  const [one, other] = [languageOf(la), languageOf(lb)];
  if (one) pair.la = one;
  if (other) pair.lb = other;
  return pair;
}

function isTooLong({ find, replace }: Record<string, unknown>): boolean {
  const lengthOf = (text: unknown) => (typeof text === 'string' ? text.length : 0);
  return lengthOf(find) > PAGE_INTEL_LIMITS.find || lengthOf(replace) > PAGE_INTEL_LIMITS.replace;
}

function languageOf(value: unknown): string | undefined {
  const code = typeof value === 'string' ? value.trim().toLowerCase() : '';
  return /^[a-z]{2,3}$/.test(code) ? code : undefined;
}

function isInAnchor(spot: string, anchor: string): boolean {
  return (['NFC', 'NFD'] as const).some(
    (form) => findPlaces(anchor.normalize(form), spot.normalize(form)).length,
  );
}

/** On one line. */
function clean(value: unknown, most: number): string {
  return typeof value === 'string' ? oneLine(value).slice(0, most) : '';
}

function exact(value: unknown, most: number): string {
  return typeof value === 'string' ? value.slice(0, most) : '';
}
