// The passkeys of the account: they are made on a device, and removed at the service.
import { useState } from 'react';
import type { PasskeyRow } from '#shared/service/passkeys.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import { ask } from '../../../../core/service/ask.ts';
import { classifyNetworkError } from '../../../../core/service/network-error.ts';
import { type Action, useAction } from '../../../../core/service/use-action.ts';
import { type Answer, useAnswer } from '../../../../core/service/use-answer.ts';
import {
  addPasskey,
  forgetPasskeysHere,
  isPasskeyCancel,
  isPasskeyDuplicate,
} from '../../../devices/passkeys/add-passkey.ts';
import { errorWords } from '../../stack/error-words.ts';
import type { StepContext } from '../../stack/step-context.ts';
import { useFreshSignIn } from '../sign-in-again/fresh-sign-in.tsx';

const log = createLogger('teammate');

export interface Passkeys {
  /** Undefined before they were read. */
  rows: readonly PasskeyRow[] | undefined;
  /** Its failure is empty where the service has none of them. */
  read: Pick<Answer<unknown>, 'failure' | 'again'>;
  /** The one that was just added. */
  newId: string | null;
  add: Action<[]>;
  remove: Action<[id: string]>;
  signIn: React.ReactNode;
}

/** `addOn` says where a new one is made. */
export function usePasskeys({ t, say }: StepContext, userId: string | null, addOn: string): Passkeys {
  // Words are given just for failures that may pass, which puts a retry on the page. Any other
  // failure becomes an empty string, and the section is left out.
  const read = useAnswer(
    'tm-passkey',
    userId,
    async (signal) => (await ask('GET /teammate/passkeys', {}, { signal, silent: true })).passkeys,
    (failure) => (classifyNetworkError(failure).transient ? t('teammateStandalone.credits.failed') : ''),
  );
  const [changed, setChanged] = useState<readonly PasskeyRow[] | null>(null);
  const [newId, setNewId] = useState<string | null>(null);
  const again = useFreshSignIn();
  // Once something was added or removed, the list kept here takes the place of the one that was
  // read.
  const rows = changed ?? read.answer;

  const add = useAction(
    'tm-passkey',
    async () => {
      // If the service wants a recent sign-in, `again` asks for it through the sheet returned as
      // `signIn`, so the caller has to render that. `onDevice` is split off because it is for the
      // log and not part of the row.
      const { onDevice, ...made } = await again
        .run(() => addPasskey({ on: addOn }, userId!))
        .catch((error) => {
          // Closing the browser's prompt is no error to report, so it is passed on as an
          // `AbortError`.
          throw isPasskeyCancel(error) ? new DOMException('cancelled', 'AbortError') : error;
        });
      // The new one goes first, and a row with its id is replaced: adding `b` to `a`, `b` gives
      // `b`, `a`.
      setChanged((now) => [made, ...(now ?? read.answer ?? []).filter(({ id }) => id !== made.id)]);
      setNewId(made.id);
      say(t('teammateStandalone.passkey.addedSay'));
      log.info('[tm-passkey] added from You', { on: addOn, onDevice });
    },
    (error) => {
      if (isPasskeyDuplicate(error)) return t('teammateStandalone.passkey.offerExists');
      // `Object` lets even a thrown null be taken apart. The code is then moved to where
      // `errorWords` looks for it.
      const { status, code } = Object(error) as { status?: number; code?: string };
      return errorWords(t, { status, data: { error: code } });
    },
  );
  const remove = useAction(
    'tm-passkey',
    async (passkey: string) => {
      const options = { noRetry: true, silent: true };
      // The row goes after the service has agreed. A refusal throws here and leaves the list and
      // this device's mark as they were.
      await again.run(() => ask('DELETE /teammate/passkeys/:passkey', { passkey }, options));
      const left = (rows ?? []).filter(({ id }) => id !== passkey);
      setChanged(left);
      // With the last passkey gone, this device must no longer remember having one.
      if (left.length === 0) forgetPasskeysHere(userId!);
      say(t('teammateStandalone.passkey.removed'));
      log.info('[tm-passkey] removed from You');
    },
    (error) => errorWords(t, error),
  );
  return { rows, read, newId, add, remove, signIn: again.sheet };
}
