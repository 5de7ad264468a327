// The small buttons under an answer.
import { Check, Copy, Flag } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { copyMarked } from '../../core/host/copy-text.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { ReplyGlyph } from '../composer/reply.tsx';
import { answerHtml } from '../markdown/copied-answer.ts';
import { drawnFormula } from '../markdown/math-run.tsx';

const COPIED_MS = 1500;

/**
 * The dialog's code is fetched when it is first rendered, which is when somebody first opens it.
 */
const ReportReply = lazyNamed(() => import('./report-reply.tsx'), 'ReportReply');

export function CopyButton({ text }: { text: string }): ReactNode {
  const { t } = useTranslation();
  const [isCopied, setCopied] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Stops a running timer when the button goes away, so it can't set state afterwards.
  useEffect(() => () => clearTimeout(timer.current), []);
  const copy = async () => {
    // The tick appears once copying has succeeded; after a failure the button stays as it was. The
    // text goes along with an HTML form of it, formulas drawn.
    if (!(await copyMarked(text, answerHtml(text, drawnFormula)))) return;
    setCopied(true);
    // Without this, a second copy after 1000 ms would lose its tick 500 ms later, when the first
    // timer ends, instead of after the full 1500.
    clearTimeout(timer.current);
    timer.current = setTimeout(() => setCopied(false), COPIED_MS);
  };
  return (
    <button type="button" className="cht-tool" onClick={() => void copy()}>
      {isCopied ? <Check size={14} aria-hidden="true" /> : <Copy size={14} aria-hidden="true" />}
      {t(isCopied ? 'chat.copied' : 'chat.copy')}
    </button>
  );
}

export function ReplyButton({ onReply }: { onReply(): void }): ReactNode {
  const { t } = useTranslation();
  return (
    <button type="button" className="cht-tool" onClick={onReply}>
      <ReplyGlyph />
      {t('chat.reply.action')}
    </button>
  );
}

export function ReportReplyButton(about: { threadId: string; messageId: string }): ReactNode {
  const { t } = useTranslation();
  // The dialog is mounted while this is true, so each opening starts with fresh state.
  const [isOpen, setOpen] = useState(false);
  const label = t('aiReport.action');
  return (
    <>
      <button type="button" className="cht-tool" aria-label={label} title={label} onClick={() => setOpen(true)}>
        <Flag size={14} aria-hidden="true" />
        {t('aiReport.short')}
      </button>
      {isOpen && <ReportReply {...about} onClose={() => setOpen(false)} />}
    </>
  );
}
