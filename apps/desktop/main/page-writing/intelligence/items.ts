// Makes proposals of a model's answer: asks that the person might have next, and issues that a careful reader would raise.

import { firstJson } from '#shared/device-ai/first-json.ts';
import {
  normalizePageIntelChange,
  normalizePageIntelScope,
  PAGE_INTEL_LIMITS,
  type PageIntelItem,
  type PageIntelScope,
} from '#shared/documents/intelligence/items.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { ASK_MAX } from './page-reading.ts';

/** The service gives each its id when it hands them out. */
export type ReadItem = Omit<PageIntelItem, 'id'>;

const SEVERITIES = ['high', 'medium', 'low'] as const;

export function readNextStep(
  answer: string,
  fixed: readonly string[] = [],
  most = 3,
  deck: { slides?: number } | null = null,
  job: PageIntelItem['job'] = 'next-step',
): ReadItem[] {
  const seen = new Set(fixed.map(sameAsk));
  const items: ReadItem[] = [];
  for (const entry of listIn(answer)) {
    if (items.length >= most) break;
    const { ask, scope } = (typeof entry === 'string' ? { ask: entry } : (entry ?? {})) as Record<
      string,
      unknown
    >;
    if (typeof ask !== 'string') continue;
    const text = oneLine(ask)
      .replace(/^["“'`]+|["”'`]+$/g, '')
      .replace(/\.$/, '')
      .trim();
    const key = sameAsk(text);
    if (text.length < 4 || text.length > ASK_MAX || seen.has(key)) continue;
    seen.add(key);
    items.push({
      job,
      type: 'change',
      title: text,
      change: { kind: 'ai-edit', prompt: text },
      ...(deck && { scope: scopeIn(deck, scope) ?? { kind: 'deck' } }),
    });
  }
  return items;
}

/** The worst first. */
export function readSemanticCheck(
  answer: string,
  most = 5,
  deck: { slides?: number } | null = null,
): ReadItem[] {
  const items: ReadItem[] = [];
  for (const entry of listIn(answer)) {
    if (items.length >= most) break;
    if (!entry || typeof entry !== 'object' || Array.isArray(entry)) continue;
    const raw = entry as Record<string, unknown>;
    const text = (value: unknown, length: number) =>
      typeof value === 'string' ? oneLine(value).slice(0, length) : '';
    const title = text(raw.title, PAGE_INTEL_LIMITS.title);
    if (!title) continue;
    const detail = text(raw.detail, PAGE_INTEL_LIMITS.detail);
    const spots = (Array.isArray(raw.spots) ? raw.spots : [])
      .map((spot) => text(spot, PAGE_INTEL_LIMITS.spot))
      .filter(Boolean)
      .slice(0, PAGE_INTEL_LIMITS.spots);
    const scope = deck ? (scopeIn(deck, raw.scope) ?? { kind: 'deck' as const }) : undefined;
    items.push({
      job: 'semantic-check',
      type: 'issue',
      title,
      severity: SEVERITIES.find((known) => known === raw.severity) ?? 'medium',
      ...(detail && { detail }),
      ...(spots.length > 0 && { spots }),
      change: normalizePageIntelChange(raw.fix) ?? { kind: 'ai-edit', prompt: title },
      ...(scope && { scope }),
      ...(typeof raw.category === 'string' &&
        /^[a-z][a-z-]{1,23}$/.test(raw.category) && { category: raw.category }),
    });
  }
  return items.sort((a, b) => SEVERITIES.indexOf(a.severity!) - SEVERITIES.indexOf(b.severity!));
}

function scopeIn({ slides }: { slides?: number }, raw: unknown): PageIntelScope | undefined {
  return normalizePageIntelScope(raw, slides);
}

/** An answer may be wrapped in an object of one list. */
function listIn(answer: string): unknown[] {
  const start = answer.indexOf('[');
  const value = start === -1 ? undefined : firstJson(answer.slice(start));
  return Array.isArray(value) ? value : [];
}

function sameAsk(ask: string): string {
  return ask
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim();
}
