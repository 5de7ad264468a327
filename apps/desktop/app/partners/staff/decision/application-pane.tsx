// An application that staff have opened beside its list, with what they can decide about it.
import type { ReactNode } from 'react';
import type {
  ApplicationAction,
  ApplicationStatus,
  DecisionWords,
  Filed,
} from '#shared/service/partners/applications.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { apiErr } from '../../../core/service/api-err.ts';
import { useAction } from '../../../core/service/use-action.ts';
import type { Answer } from '../../../core/service/use-answer.ts';
import { OpenPane } from '../../../core/staff/open-pane.tsx';
import { orReadAnew } from '../list/staff-requests.ts';
import { Decision } from './decision.tsx';

export interface ApplicationPaneProps<Opened> {
  record: Answer<Opened>;
  /** How it stands. */
  badge(status: ApplicationStatus): ReactNode;
  /** Sends what was decided. */
  decide(action: ApplicationAction, words: DecisionWords): Promise<unknown>;
  /** The list shows how it stands, too. */
  onChanged(): unknown;
  onClose(): void;
  children(opened: Opened): ReactNode;
}

/**
 * `act.run` goes to `Decision`, which waits for its answer before closing the box with the reason.
 * The buttons only appear while the application is pending or waits for changes; any other status
 * shows the record alone.
 */
export function ApplicationPane<Opened extends Filed & { name: string }>(
  props: ApplicationPaneProps<Opened>,
): ReactNode {
  const { record, badge, decide, onChanged, onClose, children } = props;
  // Reads both the opened record and, through `onChanged`, the list beside it, so that the two
  // agree on the status.
  const readAnew = (): void => {
    void record.again();
    void onChanged();
  };
  const act = useAction(
    'staff: decide about an application',
    async (action: ApplicationAction, reason: string) => {
      // `seen` is the `createdAt` of the application as it is on screen when the decision is sent.
      // On a 409 `orReadAnew` reads everything again and still throws, so "Done." isn't shown and
      // `useAction` gets the failure. Other failures throw without a new reading.
      await orReadAnew(decide(action, { reason, seen: record.answer?.createdAt }), readAnew);
      showToast('Done.', { kind: 'success' });
      // Only reached after success. The 409 case has had its own reading by then, so neither path
      // reads twice.
      readAnew();
    },
    apiErr,
    { inNotice: true },
  );
  return (
    <OpenPane name="Application" record={record} onClose={onClose}>
      {(opened) => (
        <>
          <header className="pst-head">
            <h2 dir="auto">{opened.name}</h2>
            {badge(opened.status)}
          </header>
          {(opened.status === 'PENDING' || opened.status === 'CHANGES_REQUESTED') && (
            <Decision about={opened.id} isBusy={act.isBusy} onDecide={act.run} />
          )}
          {children(opened)}
        </>
      )}
    </OpenPane>
  );
}
