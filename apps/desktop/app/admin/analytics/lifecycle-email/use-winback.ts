// Starting, stopping and pacing the campaign, and seeing its mail before others get it.
import { useState } from 'react';
import { type CampaignState, PACE_LIMITS, WINBACK } from '#shared/service/admin/analytics/lifecycle-email.ts';
import { showConfirmOverlay } from '../../../core/kit/notices/notices.ts';
import { errText } from '../../../core/service/network-error.ts';
import { useAction } from '../../../core/service/use-action.ts';
import { useAnswer } from '../../../core/service/use-answer.ts';
import { adminFetch } from '../../requests/admin-fetch.ts';
import { HttpFailure, readFigures } from '../sheet/read-figures.ts';

/**
 * The state of the campaign is read and changed at the address below this one; the test mail has
 * another beside it.
 */
const CAMPAIGN = `/api/v1/sys-admin/lifecycle-email/campaigns/${WINBACK}`;
const SENDING = `${CAMPAIGN}/sending`;
const wordsFor = (failure: unknown): string => errText(failure, 'No answer');

/**
 * Holds what was loaded and what a change has answered, and shows the second if there is one.
 * Starting, stopping and a new pace all go through the same saving action, while the test mail has
 * its own. Toggling and testing do nothing while either action runs.
 */
export function useWinback() {
  const loaded = useAnswer(
    'campaign',
    SENDING,
    (signal) => readFigures<CampaignState>(SENDING, signal),
    wordsFor,
  );
  // What the service has answered to a change is newer than what was loaded.
  const [changed, setChanged] = useState<CampaignState | null>(null);
  const state = changed ?? loaded.answer;
  /** Null as long as nobody has typed another one. */
  const [typedPace, setTypedPace] = useState<string | null>(null);
  const [testText, setTestText] = useState('');

  // A change names only what it alters: toggling sends the new sending state without a pace.
  const saving = useAction(
    'campaign',
    async (change: { sending?: boolean; perDay?: number }) => {
      const answer = await adminFetch(SENDING, { method: 'PUT', body: JSON.stringify(change) });
      // Thrown before anything is set, so a refused change leaves the shown state and the typed
      // pace as they were.
      if (!answer.ok) throw new HttpFailure(answer.status);
      setChanged((await answer.json()) as CampaignState);
      // Lets the field show the pace that the service has answered, and no longer the typed text.
      setTypedPace(null);
    },
    wordsFor,
  );
  const testing = useAction(
    'test mail',
    async () => {
      // Clears the last result first, so that it isn't read as the outcome of this test.
      setTestText('');
      setTestText(await sendTest());
    },
    wordsFor,
  );
  const isBusy = saving.isBusy || testing.isBusy;
  // An emptied field stays empty, as only null falls back to the saved pace.
  const pace = typedPace ?? String(state?.perDay ?? '');
  return {
    state,
    loaded,
    isBusy,
    error: saving.failure,
    testText,
    pace,
    setPace: setTypedPace,
    hasOtherPace: pace.trim() !== String(state?.perDay ?? ''),
    isPace: isPace(pace),
    save: saving.run,
    async toggle(): Promise<void> {
      // Without a known state it isn't clear whether this would start or stop the campaign.
      if (!state || isBusy) return;
      // Stopping goes ahead at once; only starting waits for a yes, and a no sends nothing.
      if (state.sending || (await mayStart(state.perDay))) await saving.run({ sending: !state.sending });
    },
    sendTest: () => void (isBusy || testing.run()),
    async again(): Promise<void> {
      // Remembered to tell whether another change was answered during the reload. If so, the state
      // is a new object, newer than what was loaded, and is kept; otherwise it is dropped so that
      // the loaded one shows.
      const before = changed;
      await loaded.again();
      setChanged((now) => (now === before ? null : now));
    },
  };
}

/**
 * The pattern is needed beside the range, as Number also reads "1e2" as 100 and blank text as 0.
 * Spaces around the digits are allowed, and both limits are themselves valid.
 */
export function isPace(text: string): boolean {
  const pace = Number(text);
  return /^\s*\d+\s*$/.test(text) && pace >= PACE_LIMITS.least && pace <= PACE_LIMITS.most;
}

/** It can't be taken back. */
const mayStart = (perDay: number): Promise<boolean> =>
  showConfirmOverlay(
    `This emails real people: about ${perDay} a day until everyone in the audience has it. A sent email cannot be taken back.`,
    { title: 'Start sending "Meet the new Vyr Mode"?', confirmLabel: 'Start sending' },
  );

/** Answers what has become of it, also when it failed. */
async function sendTest(): Promise<string> {
  try {
    const answer = await adminFetch(`${CAMPAIGN}/test`, { method: 'POST' });
    // A body that isn't JSON becomes null, and Object turns that into an empty object, so taking
    // it apart doesn't throw. An error page with status 502 thus ends as "Not sent: HTTP 502".
    const { sent, reason } = Object(await answer.json().catch(() => null)) as {
      sent?: boolean;
      reason?: string;
    };
    // A good status isn't enough: the body has to say that the mail was sent, or its reason is
    // shown.
    if (answer.ok && sent === true) return 'Test sent to your own email.';
    return `Not sent: ${reason || `HTTP ${answer.status}`}`;
  } catch (failure) {
    // Reached when the request itself fails, so the caller gets words here too and no exception.
    return `Not sent: ${wordsFor(failure)}`;
  }
}
