// A file that somebody sends without being asked, until it is here.
import { Gift } from 'lucide-react';
import type { ReactNode } from 'react';
import { W3Arrival } from '../../candidates/arrival-wrap.tsx';
import { firstOf } from '../../people/names.ts';
import { ProgressBar } from '../../transfers/progress-bar.tsx';
import { percentOf } from '../../transfers/status-rows.ts';
import type { GiftInItem } from '../../view-model/thread.ts';
import { Row, type RowProps } from '../row.tsx';
import { Sender } from '../sender.tsx';

export function GiftIn({ item: { key, target, stage, parts }, env, live }: RowProps<GiftInItem>): ReactNode {
  const { t } = env;
  const name = firstOf(target.ownerName);
  // Shared by both forms of the row, so the test id and `data-stage` stay in place when a gift is
  // stopped.
  const row = { k: key, live, testId: 'teammate-gift', data: { 'data-stage': stage } } as const;
  if (stage === 'stopped') {
    return (
      <Row {...row} side="middle">
        {t('teammate.gift.stopped', { name })}
      </Row>
    );
  }
  // Without parts it is a single gift.
  const count = parts?.length ?? 1;
  // Only a single file on its way has a percentage. For several, that of `target` alone would
  // mislead, so null leaves the bar without a fraction. At 40 the bar gets 0.4, the visible words
  // carry the number, and the plain words remain for screen readers. At 0 the plain words stay
  // visible, as nothing else would say what is coming.
  const percent = stage === 'coming' && count === 1 ? percentOf(target) : null;
  return (
    <Row {...row} side="theirs">
      <Sender env={env} target={target} />
      <W3Arrival
        file={null}
        host={env.host}
        arriving={stage === 'coming' ? { targetId: target.id, isLanding: false } : null}
      >
        <div className="tt-card">
          <Gift size={20} aria-hidden="true" />
          <div className="tt-card-words">
            {/* Each percent would be read out. */}
            <span className={percent ? 'ds-hidden-text' : undefined}>
              {count > 1
                ? t('teammate.gift.comingSet', { name, count })
                : t(`teammate.gift.${stage}`, { name })}
            </span>
            {percent !== null && percent > 0 && (
              <span aria-hidden="true">{t('teammate.gift.comingPct', { name, percent })}</span>
            )}
            {stage === 'coming' && (
              <ProgressBar
                label={t('teammate.transfer.label')}
                fraction={percent === null ? null : percent / 100}
              />
            )}
          </div>
        </div>
      </W3Arrival>
    </Row>
  );
}
