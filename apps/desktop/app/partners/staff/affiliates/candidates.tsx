// Those whom a partner may have brought, to be chosen one by one.
import type { ReactNode } from 'react';
import type { RetroCandidate } from '#shared/service/partners/affiliates.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { englishDate } from '../../kit/fmt-date.ts';
import './affiliates.css';

/**
 * Shows sign-ups as a list of checkboxes and hands the chosen ids to onAttribute. It keeps no
 * state: the selection comes in as a record from id to true or false, and a change goes out
 * through onSelect as a new record. What counts as chosen is worked out on each render, so the
 * number on the button and the ids sent agree.
 */
export interface CandidatesProps {
  candidates: readonly RetroCandidate[];
  /** By their ids. */
  selection: Readonly<Record<string, boolean>>;
  onSelect(selection: Record<string, boolean>): void;
  isBusy: boolean;
  /** Of whom they will belong to. */
  referralCode: string;
  onAttribute(userIds: string[]): unknown;
}

export function Candidates(props: CandidatesProps): ReactNode {
  const { candidates, selection, onSelect, isBusy, referralCode, onAttribute } = props;
  const ids = candidates.map(({ userId }) => userId);
  // An id that was chosen but is no longer among the candidates falls out here, and the order is
  // that of the list: candidates a, b, c with { c: true, a: true, x: true } give [a, c].
  const chosen = ids.filter((id) => selection[id]);
  const isAll = chosen.length === ids.length;
  return (
    <section>
      <div className="pst-bar">
        <Button onClick={() => onSelect(Object.fromEntries(ids.map((id) => [id, !isAll])))}>
          {isAll ? 'Select none' : 'Select all'}
        </Button>
        <small>{candidates.length} found</small>
        <Button
          look="primary"
          busy={isBusy}
          disabled={chosen.length === 0}
          onClick={() => void onAttribute(chosen)}
        >
          Attribute {chosen.length || ''} to {referralCode}
        </Button>
      </div>
      <ul className="pst-rows" aria-label="candidates">
        {candidates.map((candidate) => (
          <li key={candidate.userId}>
            <label className="pst-row">
              <input
                type="checkbox"
                checked={selection[candidate.userId] ?? false}
                disabled={isBusy}
                onChange={({ target }) => onSelect({ ...selection, [candidate.userId]: target.checked })}
              />
              <span className="pst-words">
                <strong dir="auto">{candidate.name}</strong>
                <small>{traceOf(candidate)}</small>
              </span>
            </label>
          </li>
        ))}
      </ul>
    </section>
  );
}

function traceOf({ signedUpAt, inviteCode, minutesAfterClick: minutes }: RetroCandidate): string {
  const traces = [
    `Signed up ${englishDate(signedUpAt)}`,
    minutes !== null && `${minutes} min after a click on the link`,
    inviteCode && `with the code ${inviteCode}`,
  ];
  // Whatever is null, false or empty drops out. A click 0 minutes before stays, as minutes are
  // compared with null and not tested for truth.
  return traces.filter(Boolean).join(' · ');
}
