// The few facts that go with a report, each of which the person can take out.
import { loggedTagCounts } from '../../../core/log/logger.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { REPORT_LIMITS, type ReportFacts, sanitizeReportFacts } from '../../model/stores/report-facts.ts';
import { shellInfo } from '../versions/shell-info.ts';
import { loadedWebBuild, shortBuild } from '../versions/web-build.ts';
import { computerFacts } from './computer-facts.ts';

export async function reportFacts(): Promise<ReportFacts> {
  const known = await computerFacts().catch(() => null);
  if (known) return known;
  const appVersion = shellInfo()?.shell ?? shortBuild(loadedWebBuild())?.replace(/^git-/, '');
  return sanitizeReportFacts({
    ...browserFacts(navigator.userAgent ?? ''),
    ...(appVersion && { appVersion }),
    errorTags: recentLoggerTags(),
  });
}

/** Of the messages that have warned most often on this page. */
export function recentLoggerTags(): string[] {
  return [...loggedTagCounts()]
    .filter(([tag]) => tag !== 'untagged')
    .sort(([, one], [, other]) => other - one)
    .map(([tag]) => tag)
    .slice(0, REPORT_LIMITS.errorTags);
}

// The first that fits: an iPhone names Mac OS X too, an Android phone Linux, and Edge names Chrome.
const SYSTEMS: [RegExp, string][] = [
  [/iPhone|iPad/, 'iOS'],
  [/Android/, 'Android'],
  [/Mac OS X/, 'macOS'],
  [/Windows/, 'Windows'],
  [/Linux/, 'Linux'],
];
const BROWSERS: [RegExp, string][] = [
  [/Edg\/(\d+)/, 'Edge'],
  [/Firefox\/(\d+)/, 'Firefox'],
  [/Chrome\/(\d+)/, 'Chrome'],
  [/Version\/(\d+).*Safari/, 'Safari'],
];

export function browserFacts(userAgent: string): { os?: string } {
  const system = SYSTEMS.find(([sign]) => sign.test(userAgent))?.[1];
  const browser = BROWSERS.map(([sign, name]) => {
    const [, major] = sign.exec(userAgent) ?? [];
    return major && `${name} ${major}`;
  }).find(Boolean);
  const os = [system, browser].filter(Boolean).join(' ');
  return os ? { os } : {};
}

/** As the person reads it before it goes. */
export function factWords(key: keyof ReportFacts, facts: ReportFacts, t: Translate): string {
  switch (key) {
    case 'os':
      return facts.os ?? '';
    case 'appVersion':
      return t('teammate.w3.report.fact.version', { v: facts.appVersion ?? '' });
    case 'tier':
      return t('teammate.w3.report.fact.tier', { v: facts.tier ?? '' });
    case 'channel':
      return t('teammate.w3.report.fact.channel', { v: facts.channel ?? '' });
    default:
      return t('teammate.w3.report.fact.errors', { v: (facts.errorTags ?? []).join(', ') });
  }
}
