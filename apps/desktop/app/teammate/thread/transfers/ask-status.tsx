// Under an ask: what each asked side is doing, how far a file has come, and the way to take the ask back.
import type { ReactNode } from 'react';
import type { LiveAskState } from '#shared/teammate/lifecycle/live-state.ts';
import { isLocalId } from '#shared/teammate/lifecycle/local-id.ts';
import type { TeammateAsk } from '#shared/teammate/records/asks.ts';
import { useAction } from '../../../core/service/use-action.ts';
import { NO_ROOM_HERE } from '../../model/arrived-files.ts';
import type { ThreadEnv } from '../thread-env.ts';
import { statusRows } from './status-rows.ts';
import { statusWords } from './status-words.ts';
import { DelayedLine, ReceiveProblemLine, TransferLine } from './transfer-lines.tsx';
import './transfers.css';

/**
 * `live` is handed on to `statusRows`, which makes the rows from it together with the ask and the
 * model's state.
 */
export interface AskStatusProps {
  ask: TeammateAsk;
  env: ThreadEnv;
  live: LiveAskState['state'];
}

export function AskStatus({ ask, env, live }: AskStatusProps): ReactNode {
  const { t, th, tm, fill } = env;
  // One action serves all three wordings of the button below: remove, enough and cancel. While it
  // runs, the button is disabled.
  const taking = useAction('teammate-cancel', () => tm.actions.cancel(ask.id), t('teammate.ask.cancelFailed'), {
    inNotice: true,
  });
  const rows = statusRows(ask, tm.state, live);
  // An ask with a local id shows how far its own sending is, even before there is a row for
  // anybody.
  const isWaiting = isLocalId(ask.id);
  // Nothing to tell, so nothing to take back either. It comes after `useAction`, as a hook may not
  // be skipped.
  if (!rows.length && !isWaiting) return null;
  // A refused ask can be put into the composer again, unless the other one has left, and its
  // button removes it.
  const isRefused = ask.outbox === 'refused';
  // One file that has come is enough to change the button from cancelling to "enough", even while
  // others are still awaited. A refusal goes before it.
  const hasCome = ask.targets.some(({ status }) => status === 'sent');
  return (
    // It changes all the time: only what comes is read out.
    <div className="tt-asked" data-testid="teammate-asked" aria-live="off">
      {isWaiting && <span role="status">{t(`teammate.thread.outbox.${ask.outbox ?? 'sending'}`)}</span>}
      {rows.map((row) => (
        <Line key={row.targetId ?? 'team'} ask={ask} env={env} row={row} />
      ))}
      <span>
        {isRefused && !th.hasLeft && (
          <>
            <button type="button" className="tt-link" onClick={() => fill(ask.text)}>
              {t('teammate.thread.askAgain')}
            </button>
            {' · '}
          </>
        )}
        <button type="button" className="tt-link" disabled={taking.isBusy} onClick={() => void taking.run()}>
          {t(isRefused ? 'teammate.ask.remove' : hasCome ? 'teammate.ask.enough' : 'teammate.ask.cancel')}
        </button>
      </span>
    </div>
  );
}

/**
 * One asked side, in one of three forms: a delay alone, the status alone, or the status with a
 * line about the transfer.
 */
function Line({
  ask,
  env,
  row,
}: Pick<AskStatusProps, 'ask' | 'env'> & { row: ReturnType<typeof statusRows>[number] }): ReactNode {
  const { target } = row;
  // The state of the file on this device is kept by delivery, apart from the transfer that the
  // target carries.
  const slot = env.tm.state.files[target?.transfer?.deliveryId ?? ''];
  // Just this one error takes the place of the progress, as it can say how many bytes are needed.
  // With other errors the transfer line stays.
  const hasNoRoom = slot?.state === 'error' && slot.reason === NO_ROOM_HERE;
  // Once the file is arriving, a delay noted earlier no longer counts, and the progress is shown
  // instead.
  if (target?.delayed && row.stage !== 'arriving')
    return <DelayedLine env={env} delayed={target.delayed} side="asker" name={row.ownerName} />;
  return (
    <>
      <span data-stage={row.stage}>{statusWords(env, ask, row)}</span>
      {target?.transfer &&
        (hasNoRoom ? (
          <ReceiveProblemLine
            env={env}
            problem={{ reason: 'no-room', needBytes: target.transfer.bytesTotal }}
          />
        ) : (
          <TransferLine env={env} transfer={target.transfer} />
        ))}
    </>
  );
}
