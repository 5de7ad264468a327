// What the person asked for, in their own words, and what comes of it for the time being.
import type { ReactNode } from 'react';
import { isLocalId } from '#shared/teammate/lifecycle/local-id.ts';
import { sameAsk } from '#shared/teammate/lifecycle/optimistic-ask.ts';
import type { TeammateAsk } from '#shared/teammate/records/asks.ts';
import { W3Arrival } from '../../candidates/arrival-wrap.tsx';
import { AskStatus } from '../../transfers/ask-status.tsx';
import type { AskOutItem } from '../../view-model/thread.ts';
import { Row, type RowProps } from '../row.tsx';
import { askStageAttr } from './ask-stage.ts';
import { useLiveAsk } from './use-live-ask.ts';

/** The last one that was shown before the service had it. */
let standIn: TeammateAsk | null = null;

export function AskOut({ item: { key, ask }, env, live }: RowProps<AskOutItem>): ReactNode {
  const { state } = useLiveAsk(ask, env);
  const isLocal = isLocalId(ask.id);
  if (isLocal) standIn = ask;
  // It has come in once already.
  const isSwappedIn = standIn !== null && sameAsk(standIn, ask);
  return (
    <Row
      k={key}
      side="mine"
      live={isSwappedIn ? undefined : live}
      data={{ 'data-stage': askStageAttr(ask), 'data-state': state, 'data-local': isLocal || undefined }}
    >
      <div className="tt-said">
        <p className="tt-bubble" dir="auto" data-scrubbed={!ask.text || undefined}>
          {ask.text || <i>{env.t('teammate.thread.wordsRemoved')}</i>}
        </p>
        <AskStatus ask={ask} env={env} live={state} />
        {ask.targets.map(
          ({ id, status }) =>
            status === 'arriving' && (
              <W3Arrival key={id} file={null} host={env.host} arriving={{ targetId: id, isLanding: false }}>
                {null}
              </W3Arrival>
            ),
        )}
      </div>
    </Row>
  );
}
