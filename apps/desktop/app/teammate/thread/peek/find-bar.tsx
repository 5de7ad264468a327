// The field in which somebody types what to find in a file, and what came of it.
import { ChevronDown, ChevronUp, Search, X } from 'lucide-react';
import { type ReactNode, type RefObject, useId } from 'react';
import { IconButton } from '../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import '../../../editor/find/find.css';
import type { FindController, FindReport } from './use-find.ts';

/**
 * The bar keeps no search state of its own: the owner holds the query and passes the finder's
 * report back in.
 */
export interface FindBarProps {
  field: RefObject<HTMLInputElement | null>;
  query: string;
  onQuery(query: string): void;
  /** Null until a finder has said anything. */
  report: FindReport | null;
  /**
   * A ref to whatever finder is mounted. It may be empty, in which case a step does nothing.
   */
  controller: FindController;
  onClose(): void;
}

export function FindBar({ field, query, onQuery, report, controller, onClose }: FindBarProps): ReactNode {
  const { t } = useTranslation();
  const stateId = useId();
  // Without a report this is 0, which keeps both step buttons disabled.
  const total = report?.total ?? 0;
  // True only once the finder is ready, so text still being read isn't marked as a miss. A query
  // of blanks is no search and never counts as one.
  const isMissing = query.trim() !== '' && report?.ready && !total;
  return (
    <search className="fb-bar rp-find" aria-label={t('teammate.peek.find')} data-testid="teammate-peek-find">
      <div className="fb-row">
        <span className="fb-field">
          <Search size={16} aria-hidden="true" />
          <input
            ref={field}
            value={query}
            placeholder={t('teammate.peek.find')}
            aria-label={t('teammate.peek.find')}
            aria-describedby={stateId}
            autoComplete="off"
            spellCheck={false}
            onChange={({ target }) => onQuery(target.value)}
          />
          <span id={stateId} className="fb-state" role="status" data-none={isMissing || undefined}>
            {query.trim() !== '' && stateText(t, report)}
          </span>
        </span>
        <IconButton label={t('find.previous')} disabled={!total} onClick={() => controller.current?.step(-1)}>
          <ChevronUp size={16} />
        </IconButton>
        <IconButton label={t('find.next')} disabled={!total} onClick={() => controller.current?.step(1)}>
          <ChevronDown size={16} />
        </IconButton>
        <IconButton label={t('find.close')} onClick={onClose}>
          <X size={16} />
        </IconButton>
      </div>
      {report?.partial && query.trim() !== '' && <p className="fb-note">{t('teammate.peek.partly')}</p>}
    </search>
  );
}

/**
 * The order of the checks matters: a total of 0 means nothing until the finder is ready, and a
 * file without words is told apart from one where the query isn't found.
 */
function stateText(t: Translate, report: FindReport | null): string {
  if (!report?.ready) return t('teammate.peek.reading');
  const { empty, total, cur, more } = report;
  if (empty) return t('teammate.peek.noWords');
  if (total === 0) return t('find.none');
  // `cur` counts from 0 and people from 1: `cur` 0 with `total` 12 reads as place 1 of 12. With
  // `more` set, `total` is only as far as the finder counted, so the wording differs.
  return t(more ? 'teammate.peek.placeOfMore' : 'find.place', { place: cur + 1, total });
}
