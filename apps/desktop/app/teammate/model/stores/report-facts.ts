// What may go with a report of a problem: a few known facts about the program, in a form that holds no words of anybody.
import { REPORT_SIZES } from '#shared/service/support.ts';

export interface ReportFacts {
  appVersion?: string;
  os?: string;
  tier?: string;
  channel?: string;
  /** Of recent warnings. */
  errorTags?: string[];
}

export const REPORT_LIMITS = { screenshotBytes: REPORT_SIZES.screenshotBytes, errorTags: 8 } as const;

const FACTS = ['appVersion', 'os', 'tier', 'channel'] as const;
const FACT_RE = /^[\w][\w .,+()/-]{0,79}$/;
const TAG_RE = /^[a-z][\w:/-]{0,59}$/i;

export function sanitizeReportFacts(value: unknown): ReportFacts {
  const given = Object(value) as Record<string, unknown>;
  const facts: ReportFacts = {};
  for (const name of FACTS) {
    const fact = given[name];
    if (typeof fact === 'string' && FACT_RE.test(fact.trim())) facts[name] = fact.trim();
  }
  const tags = (Array.isArray(given.errorTags) ? given.errorTags : [])
    .filter((tag): tag is string => typeof tag === 'string' && TAG_RE.test(tag))
    .slice(0, REPORT_LIMITS.errorTags);
  return tags.length > 0 ? { ...facts, errorTags: tags } : facts;
}
