// A visitor says that something is wrong with a published page. What they wrote stays until it has arrived.
import { type ReactNode, useId, useState } from 'react';
import type { FeedItem } from '#shared/service/feed.ts';
import {
  QuietDialog,
  QuietField,
  QuietGhost,
  QuietPrimary,
  quietInputClass,
} from '../../core/kit/dialogs/quiet-dialog.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { ask } from '../../core/service/ask.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { useSafety } from '../../reader-safety/reader-safety.ts';
import { pageTextForReport } from '../../reader-safety/report-text.ts';
import { OwnPageNotice } from '../../support/tickets/own-page-notice.tsx';

const REASONS = ['harmful', 'spam', 'personal', 'copied', 'other'] as const;
const LONGEST = 4000;

interface Draft {
  reason: string;
  text: string;
}

/** What was written and hasn't arrived, by the page's slug. */
const drafts = new Map<string, Draft>();

const READS_MS = 4000;

/** Empty where the page can't be read: the report goes without it. */
async function textAt(url: string): Promise<string> {
  try {
    const page = await fetch(url, { credentials: 'omit', signal: AbortSignal.timeout(READS_MS) });
    return page.ok ? pageTextForReport(await page.text()) : '';
  } catch {
    return '';
  }
}

export interface ReportPageProps {
  item: Pick<FeedItem, 'slug' | 'title' | 'author' | 'url'>;
  onClose(): void;
}

export function ReportPageDialog({ item: { slug, title, author, url }, onClose }: ReportPageProps): ReactNode {
  const { t } = useTranslation();
  const [draft, setDraft] = useState<Draft>(() => drafts.get(slug) ?? { reason: REASONS[0], text: '' });
  const { reason, text } = draft;
  const [isSending, setSending] = useState(false);
  const [isSure, setSure] = useState(false);
  const [pageText] = useState(() => textAt(url));
  const isOwn = useSafety().selfId === author.id;
  const ids = { why: useId(), text: useId() };
  const write = (part: Partial<Draft>) => {
    const next = { ...draft, ...part };
    drafts.set(slug, next);
    setDraft(next);
  };
  const send = async () => {
    setSending(true);
    try {
      await ask(
        'POST /feed/:site/report',
        { site: slug },
        { body: { reason, text: text.trim(), pageText: await pageText }, silent: true },
      );
      // It may have been closed meanwhile, and written in again.
      if (drafts.get(slug) === draft) drafts.delete(slug);
      showToast(t('feed.report.sent'), { kind: 'success' });
      onClose();
    } catch {
      showToast(t('feed.report.failed'), { kind: 'error' });
      setSending(false);
    }
  };
  if (isOwn && !isSure) {
    return (
      <QuietDialog title={title} testId="report-page" onClose={onClose}>
        <OwnPageNotice onReportAnyway={() => setSure(true)} />
      </QuietDialog>
    );
  }
  return (
    <QuietDialog
      title={t('feed.report.title', { title })}
      subtitle={t('feed.report.lede')}
      testId="report-page"
      onClose={onClose}
      footer={
        <>
          <QuietGhost onClick={onClose}>{t('common.cancel')}</QuietGhost>
          <QuietPrimary data-testid="report-send" disabled={isSending} onClick={() => void send()}>
            {t('feed.report.send')}
          </QuietPrimary>
        </>
      }
    >
      <QuietField label={t('feed.report.why')} htmlFor={ids.why}>
        <select
          id={ids.why}
          className={quietInputClass}
          value={reason}
          onChange={(event) => write({ reason: event.target.value })}
        >
          {REASONS.map((one) => (
            <option key={one} value={one}>
              {t(`feed.report.reason.${one}`)}
            </option>
          ))}
        </select>
      </QuietField>
      <QuietField label={t('feed.report.more')} htmlFor={ids.text}>
        <textarea
          id={ids.text}
          className={quietInputClass}
          rows={4}
          maxLength={LONGEST}
          value={text}
          onChange={(event) => write({ text: event.target.value })}
        />
      </QuietField>
    </QuietDialog>
  );
}
