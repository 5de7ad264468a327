// The privacy policy and the terms of service, in the person's language where somebody has translated them.
import { createLogger } from '../../core/log/logger.ts';
import englishPrivacy from '../docs/legal/en/privacy-policy.md?raw';
import englishTerms from '../docs/legal/en/term-conditions.md?raw';
import { type LegalDoc, parseLegalMarkdown } from './parse-legal.ts';

export type LegalKind = 'privacy' | 'terms';

export interface ResolvedDoc extends LegalDoc {
  /** The language that it is written in. */
  lang: string;
}

const KINDS: Record<string, LegalKind> = { 'privacy-policy': 'privacy', 'term-conditions': 'terms' };

const log = createLogger('legal');

const ENGLISH: Record<LegalKind, ResolvedDoc> = {
  privacy: { ...parseLegalMarkdown(englishPrivacy), lang: 'en' },
  terms: { ...parseLegalMarkdown(englishTerms), lang: 'en' },
};

const TRANSLATED = translationsIn(
  import.meta.glob<string>('../docs/legal/*/*.md', { query: '?raw', import: 'default', eager: true }),
);

/** English, where there is no translation. */
export function resolveDoc(kind: LegalKind, locale: string, translated = TRANSLATED): ResolvedDoc {
  return (locale !== 'en' && translated.get(`${locale}/${kind}`)) || ENGLISH[kind];
}

/** By "LOCALE/KIND". A file that isn't whole doesn't count: half a legal text is worse than an English one. */
export function translationsIn(files: Record<string, string>): Map<string, ResolvedDoc> {
  const found = new Map<string, ResolvedDoc>();
  for (const [path, source] of Object.entries(files)) {
    const [, lang, name = ''] = /(?:^|\/)docs\/legal\/([^/]+)\/([^/]+)\.md$/.exec(path) ?? [];
    if (!lang || !Object.hasOwn(KINDS, name)) continue;
    try {
      const doc = parseLegalMarkdown(source);
      if (doc.title && doc.sections.length > 0) found.set(`${lang}/${KINDS[name]}`, { ...doc, lang });
    } catch (error) {
      log.warn('[legal] a translation can’t be read', { lang, name, error: String(error).slice(0, 120) });
    }
  }
  return found;
}
