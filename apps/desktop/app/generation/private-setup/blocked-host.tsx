// Says why Vyr can't do something while the person works privately, and offers what helps: waiting for the model, getting one,
// or letting the service answer.
import { type ReactNode, useEffect, useState } from 'react';
import { type PrivateBlockedNotice, setPrivateBlockedHandler } from '../../core/ai/ai-gate.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { QuietDialog, QuietGhost, QuietPrimary } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { isPrivateAi, setPrivateAi, subscribePrivateAi } from '../../core/private-mode/private-ai.ts';
import { openPrivateSetup } from '../../core/private-mode/setup-request.ts';
import { privateSetupNeeded, readPrivateSetup } from '../../core/private-mode/setup-state.ts';
import { refreshDeviceModelReady, subscribeDeviceModelReady } from '../../core/private-mode/switch.ts';
import { useAction } from '../../core/service/use-action.ts';
import { createStore, useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';

/**
 * Lies outside the component because the notices come from code outside React, through the handler
 * set below.
 */
const shown = createStore<PrivateBlockedNotice | null>(null);

/** `first` is the notice for which it was loaded. */
export function PrivateBlockedHost({ first }: { first?: PrivateBlockedNotice }): ReactNode {
  const notice = useStore(shown);
  useEffect(() => {
    // The handler is set before `first` is shown. That notice came before there was a handler, so
    // it is passed in by hand, while later ones go straight to the store.
    setPrivateBlockedHandler(shown.set);
    if (first) shown.set(first);
    return () => setPrivateBlockedHandler(null);
  }, [first]);
  return notice && <BlockedDialog notice={notice} onClose={() => shown.set(null)} />;
}

/** What would help. "leave" takes this window's AI calls back to the service. */
type Help = 'wait' | 'set-up' | 'leave' | null;

/**
 * Chooses one way to help and takes its title, text and button from that choice. The choice may
 * change while the dialog is open, since the state of the model is read only after it has
 * appeared.
 */
function BlockedDialog({ notice, onClose }: { notice: PrivateBlockedNotice; onClose(): void }): ReactNode {
  const { t } = useTranslation();
  const { starting, retry } = notice;
  const needsModel = useNeedsModel();
  const isReady = useModelReady();
  const leave = useAction('private-mode', leavePrivateAi, t('privateMode.blocked.leave.failed'));
  // The order decides: a missing model comes before one that is starting, as waiting wouldn't
  // bring it. On a local host there is no service to turn to, so only OK is left.
  const help: Help = needsModel ? 'set-up' : starting ? 'wait' : isLocalContext() ? null : 'leave';
  const again = (): void => {
    // Closes before it retries. If the retry is blocked again, its new notice stays; the other way
    // round, closing would wipe it out.
    onClose();
    retry?.();
  };
  const actions: Record<Exclude<Help, null>, () => Promise<void> | void> = {
    wait: again,
    async 'set-up'() {
      onClose();
      // The action runs again only if the set-up was completed and the model then proves ready.
      // Leaving the set-up early drops it.
      if ((await openPrivateSetup('first')) && (await refreshDeviceModelReady())) retry?.();
    },
    async leave() {
      // When switching fails, the dialog stays open and shows the failure, and nothing is retried.
      if (await leave.run()) again();
    },
  };
  // Without any help the words are those under "never".
  const topic = help ?? 'never';
  return (
    <QuietDialog
      title={t(`privateMode.blocked.${topic}.title`)}
      testId="private-blocked"
      onClose={onClose}
      footer={
        help ? (
          <>
            {/* Who has just sent something with Enter must not end the private mode with the same key. */}
            <QuietGhost data-autofocus={help === 'leave' ? '' : undefined} onClick={onClose}>
              {t('privateSetup.notNow')}
            </QuietGhost>
            <QuietPrimary
              data-autofocus={help === 'leave' ? undefined : ''}
              disabled={(help === 'wait' && !isReady) || leave.isBusy}
              onClick={() => void actions[help]()}
            >
              {t(`privateMode.blocked.${topic}.action`)}
            </QuietPrimary>
          </>
        ) : (
          <QuietPrimary data-autofocus="" onClick={onClose}>
            {t('common.ok')}
          </QuietPrimary>
        )
      }
    >
      {leave.failure && <p role="alert">{leave.failure}</p>}
      <p role="status">{t(`privateMode.blocked.${topic}.${isReady && help === 'wait' ? 'ready' : 'body'}`)}</p>
    </QuietDialog>
  );
}

/** Settles when it holds: the action must not be refused once more. */
async function leavePrivateAi(): Promise<void> {
  // Listens before the switch is asked for, so that a change during the wait below isn't missed.
  // Notices that the mode is still on are passed over.
  const isOff = new Promise<void>((resolve) => {
    const end = subscribePrivateAi((isOn) => {
      if (isOn) return;
      end();
      resolve();
    });
  });
  await setPrivateAi(false);
  // The mode may still read as on after the call has settled; only then is the notice waited for.
  // If it is off already, waiting could last forever.
  if (isPrivateAi()) await isOff;
}

/**
 * False until the set-up has been read, so the dialog may first offer something else. An answer
 * that comes after the dialog has closed is dropped.
 */
function useNeedsModel(): boolean {
  const [needsModel, setNeedsModel] = useState(false);
  useEffect(() => {
    let isShown = true;
    void readPrivateSetup().then((status) => isShown && setNeedsModel(privateSetupNeeded(status)));
    return () => {
      isShown = false;
    };
  }, []);
  return needsModel;
}

function useModelReady(): boolean {
  const [isReady, setReady] = useState(false);
  useEffect(() => {
    // Subscribes before it asks, so a model that becomes ready in between is noticed. This is what
    // enables the button while the person waits.
    const end = subscribeDeviceModelReady(setReady);
    void refreshDeviceModelReady().then(setReady);
    return end;
  }, []);
  return isReady;
}
