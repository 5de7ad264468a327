// One file that was found.
import type { ReactNode } from 'react';
import type { LookHit } from '#shared/teammate/records/elsewhere.ts';
import { formatBytes } from '#shared/teammate/words/format-bytes.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { df, kindLabel } from './labels.ts';

/**
 * All the rows of a list must get the same group, as it is the name that lets the browser allow
 * just one choice.
 */
export interface HitRowProps {
  hit: LookHit;
  group: string;
  t: Translate;
  locale: string;
  isPicked: boolean;
  disabled: boolean;
  onPick(): void;
}

export function HitRow({ hit, group, t, locale, isPicked, disabled, onPick }: HitRowProps): ReactNode {
  const { name, folder, size, mtimeMs, kind, isPrivate } = hit;
  // An empty folder, or a date for which df has no format, drops out before the join, so no dot is
  // left without a neighbour.
  const about = [folder, formatBytes(size, locale), df(locale, 'date')?.format(mtimeMs)].filter(Boolean);
  // The label wraps the radio button, so a press anywhere on the row picks the file. dir="auto"
  // lets each name run in the direction of its own script.
  return (
    <label className="tsrc-row" data-testid="tm-src-hit" data-chosen={isPicked || undefined}>
      <input type="radio" name={group} checked={isPicked} disabled={disabled} onChange={onPick} />
      <span className="tsrc-kind" aria-hidden="true">
        {kindLabel(kind)}
      </span>
      <span className="tsrc-words">
        <strong dir="auto" title={name}>
          {name}
        </strong>
        <small dir="auto">{about.join(' · ')}</small>
        {isPrivate && <small className="tsrc-private">{t('teammate.thread.looksPrivate')}</small>}
      </span>
    </label>
  );
}
