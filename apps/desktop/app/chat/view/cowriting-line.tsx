// How far something is that this computer makes.
import { Square } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';
import { type Cowriting, cowriting } from '../store/handoffs.ts';

/**
 * The record is one for the whole app, not one for each conversation, so it is shown just where
 * its threadId matches. With no record the comparison is with undefined, which matches no id, and
 * nothing is drawn.
 */
export function CowritingLine({ threadId }: { threadId: string }): ReactNode {
  const { t } = useTranslation();
  const record = useStore(cowriting);
  if (record?.threadId !== threadId) return null;
  return (
    <p className="cht-making" role="status" data-testid="chat-making">
      <span className="ds-spinner" aria-hidden="true" />
      <span dir="auto">{cowritingLine(record, t)}</span>
      <IconButton label={t('chat.composer.stop')} onClick={record.stop}>
        <Square size={12} fill="currentColor" aria-hidden="true" />
      </IconButton>
    </p>
  );
}

/**
 * Needs just the title and the last step, so it can word a line without a whole record. Before the
 * first step is reported, last is missing and the default line is used.
 */
export function cowritingLine({ title: name, last }: Pick<Cowriting, 'title' | 'last'>, t: Translate): string {
  switch (last?.step) {
    case 'outline':
      return t('chat.private.planning', { name });
    case 'writing':
      return t('chat.private.writing', { section: last.section, n: `${last.done}`, total: `${last.total}` });
    case 'slides':
      return t('chat.private.slides', { name });
    case 'drawing':
      return t('chat.private.drawing', { n: `${last.done}`, total: `${last.total}` });
    case 'recording':
      // Recording with 0 of 8 done gives the voicing line without numbers; with 3 done it gives
      // "3" and "8", as strings.
      return last.done > 0
        ? t('chat.private.recording', { n: `${last.done}`, total: `${last.total}` })
        : t('chat.private.voicing');
    default:
      return t('chat.cowrite.making', { name });
  }
}
