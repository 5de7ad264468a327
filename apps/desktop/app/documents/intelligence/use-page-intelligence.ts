// All that is known and proposed about the open page: what the service says, what the program has found itself, and a
// name for a page that has none.
import { useCallback, useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import type { PageIntelItem } from '#shared/documents/intelligence/items.ts';
import type { PageReading } from '#shared/documents/intelligence/routes.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { linkedChanges } from '../../editor/reports/linked-changes.ts';
import type { PageVerification } from '../checks/check-notice.ts';
import type { PageIssues } from '../checks/page-issues.ts';
import { offerName } from '../naming/offer-name.ts';
import { type NameProposal, nameIdeaOf, pageCheckItems, pageErrorItems } from './own-items.ts';
import { usePageWords } from './page-words.ts';
import { type PageWatch, watchPage } from './watch-page.ts';

export interface OpenPage {
  filePath: string;
  /** The shell's copy; null until it is there. */
  readPage(): Document | null;
  /** The slide or tab on stage, counted from 0. */
  place(): { active: number; count: number } | null;
  /** What has gone wrong in the page; null for nothing. */
  errors: (PageIssues & { canFix: boolean }) | null;
  /** The person has been told of them. */
  forgetErrors(): void;
  verify: PageVerification | null;
}

export interface PageIntelligence {
  items: PageIntelItem[];
  /** It has been followed, or is not wanted. */
  settle(item: PageIntelItem, isApplied: boolean): void;
}

export function usePageIntelligence(page: OpenPage): PageIntelligence {
  const { filePath, readPage, errors, forgetErrors, verify } = page;
  const { t } = useTranslation();
  const { tp, contentLocale } = usePageWords(filePath, readPage);
  const [proposed, setProposed] = useState<PageIntelItem[]>([]);
  const [name, setName] = useState<NameProposal | null>(null);
  const [settled, setSettled] = useState<ReadonlySet<string>>(new Set());
  const watch = useRef<PageWatch | null>(null);
  const named = useRef('');

  const locale = useEffectEvent(() => contentLocale);
  const place = useEffectEvent(() => page.place());
  const nameFor = useEffectEvent(async (reading: PageReading) => {
    const labels = ['deck', 'document', 'sheet'].map((kind) => t(`untitled.${kind}`));
    // Another name is only looked for when the page has got another title.
    const of = JSON.stringify([reading.pagePath, reading.title, firstHeading(reading.text)]);
    if (of === named.current) return;
    const proposal = await offerName(reading, labels);
    if (proposal) named.current = of;
    if (reading.pagePath === filePath) setName(proposal);
  });

  useEffect(() => {
    setProposed([]);
    setName(null);
    const watched = { filePath, readPage, locale, place, changed: () => linkedChanges(filePath) };
    watch.current = watchPage(watched, setProposed, (reading) => void nameFor(reading));
    return () => watch.current?.end();
  }, [filePath, readPage]);

  const items = useMemo(() => {
    const checked = verify && !['verifying', 'fixed'].includes(verify.status) ? verify : null;
    const idea = nameIdeaOf(filePath, name, (title) => t('pageIntel.nameIdea', { name: title }));
    const own = [
      ...(errors ? pageErrorItems(errors, tp) : []),
      ...(checked ? pageCheckItems({ ...checked, canFix: true }, tp) : []),
      ...(idea ? [idea] : []),
    ];
    return [...own, ...proposed].filter(({ id }) => !settled.has(id));
  }, [filePath, errors, verify, name, proposed, settled, t, tp]);

  const settle = useCallback(
    (item: PageIntelItem, isApplied: boolean) => {
      if (item.job === 'page-error') forgetErrors();
      else setSettled((ids) => new Set([...ids, item.id]));
      if (isApplied) watch.current?.askAgain();
    },
    [forgetErrors],
  );
  return { items, settle };
}

function firstHeading(outline: string): string {
  return /^#+ .*$/m.exec(outline)?.[0] ?? '';
}
