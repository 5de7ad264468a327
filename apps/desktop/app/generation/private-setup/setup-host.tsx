// The sheet that gets this computer ready for Private Mode: what that is, whether the computer can run a model, which models
// are wanted, and how far they have come. Nobody is kept from their own files by it.
import { Check, X } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState, useSyncExternalStore } from 'react';
import type { PrivateSetupStatus } from '#shared/device-ai/device-states.ts';
import { roomNeeded } from '#shared/device-ai/setup-progress.ts';
import { privateSetupBridge } from '../../core/ai/ai-fetch.ts';
import { QuietDialog, QuietGhost, QuietPrimary } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { explainPrivateModeRefusal } from '../../core/private-mode/refusals.ts';
import {
  currentPrivateSetupRequest,
  type PrivateSetupMode,
  settlePrivateSetup,
  subscribePrivateSetup,
} from '../../core/private-mode/setup-request.ts';
import {
  introLists,
  markPrivateIntroSeen,
  packIn,
  privateIntroSeen,
} from '../../core/private-mode/setup-state.ts';
import { platformForName } from '../../core/private-mode/this-computer.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { InstallStep } from './install-step.tsx';
import { flyToSwitch } from './landing.ts';
import { Ring } from './ring.tsx';
import './setup.css';
import {
  platformWord,
  requirements,
  type SetupStep,
  setupStep,
  sizeText,
  spaceRequired,
} from './setup-view.ts';
import { CapabilityTiles } from './tiles.tsx';

/**
 * Runs the setup sheet from the request that opens it to the answer that settles it. The status
 * comes from the bridge, both as answers to ask() and as pushed changes; setupStep() turns it,
 * together with isChecked, into one step, and that step picks the subtitle, the body and the
 * buttons. The buttons send verbs back over the bridge or settle the request. Once a run is done,
 * the sheet shows a tick, flies to the switch and settles by itself.
 */
const TICK_MS = 900;

export function PrivateSetupHost(): ReactNode {
  const request = useSyncExternalStore(subscribePrivateSetup, currentPrivateSetupRequest);
  // The key gives a request of another mode a fresh sheet; otherwise the choice and the checked
  // step of the former one would stay.
  return request && <SetupSheet key={request.mode} mode={request.mode} />;
}

function SetupSheet({ mode }: { mode: PrivateSetupMode }): ReactNode {
  const { t, locale } = useTranslation();
  const { status, ask } = useSetupStatus();
  // Read once when the sheet comes up, so marking the intro as seen further down doesn't change
  // what this sheet shows.
  const [showsIntro] = useState(() => !privateIntroSeen());
  // A sheet opened for one pack skips the check and has that pack chosen from the start. Only the
  // first setup begins with the check and an empty choice.
  const [isChecked, setChecked] = useState(mode !== 'first');
  const [chosen, setChosen] = useState<readonly string[]>(mode === 'first' ? [] : [mode]);
  const step = setupStep(status, isChecked);
  const isFirst = mode === 'first';
  useLanding(step === 'ready');

  const toggle = (id: string): void =>
    setChosen((now) => (now.includes(id) ? now.filter((other) => other !== id) : [...now, id]));
  // Going on without a model settles a first setup with true, but the request for a single pack
  // with false. Closing the dialog is different: it settles with false and leaves the intro
  // unseen.
  const leave = (): void => {
    // Whoever does without a model has read what Private Mode is all the same.
    if (isFirst) markPrivateIntroSeen();
    settlePrivateSetup(isFirst);
  };
  const goOn = (
    <QuietGhost onClick={leave}>{t(isFirst ? 'privateSetup.without' : 'privateSetup.notNow')}</QuietGhost>
  );
  // The text model is counted in although it is never part of `chosen`. At 0 the button offers to
  // turn on instead of to install.
  const bytes = status ? roomNeeded(status, ['text', ...chosen]) : 0;

  // The record type demands an entry for every step. While a run waits it can be stopped or
  // retried; once it has failed, only the retry is left beside going on. 'ready' has no buttons
  // because the landing ends it.
  const footers: Record<SetupStep, ReactNode> = {
    check: (
      <>
        {goOn}
        <QuietPrimary
          data-autofocus=""
          disabled={!status}
          onClick={() => {
            // Comes with the step forward, so whoever closes the sheet later on has still seen the
            // intro.
            markPrivateIntroSeen();
            setChecked(true);
          }}
        >
          {t('common.continue')}
        </QuietPrimary>
      </>
    ),
    unsupported: goOn,
    space: (
      <>
        {goOn}
        <QuietPrimary onClick={() => void ask('status')}>{t('privateSetup.checkAgain')}</QuietPrimary>
      </>
    ),
    choose: (
      <>
        {goOn}
        <QuietPrimary onClick={() => void ask('start', [...chosen])}>
          {t(bytes > 0 ? 'privateSetup.install' : 'privateSetup.turnOn')}
        </QuietPrimary>
      </>
    ),
    install: (
      <>
        {status?.run.phase !== 'failed' && (
          <QuietGhost onClick={() => void ask('cancel')}>{t('privateSetup.stop')}</QuietGhost>
        )}
        {goOn}
        {status && ['waiting', 'failed'].includes(status.run.phase) && (
          <QuietPrimary onClick={() => void ask('retry')}>{t('common.retry')}</QuietPrimary>
        )}
      </>
    ),
    ready: null,
  };

  // The assertions on status hold because setupStep() gives 'check' as long as there is none. At
  // 'ready' the dialog can't be dismissed, as closing it would settle with false just before the
  // landing settles with true.
  return (
    <QuietDialog
      title={t(isFirst ? 'privateMode.label' : `privateSetup.title.${mode}`)}
      subtitle={t(`privateSetup.lede.${step === 'check' ? 'asks' : step}`, {
        size: status ? sizeText(spaceRequired(status), locale) : '',
      })}
      testId="private-setup"
      width={520}
      dismissible={step !== 'ready'}
      onClose={() => settlePrivateSetup(false)}
      footer={footers[step]}
    >
      {step === 'check' && (
        <>
          {showsIntro && <Intro status={status} />}
          {status && <Requirements status={status} />}
        </>
      )}
      {step === 'unsupported' && <OwnModel status={status!} />}
      {step === 'choose' && <CapabilityTiles status={status!} chosen={chosen} onToggle={toggle} />}
      {step === 'install' && <InstallStep status={status!} />}
      {step === 'ready' && (
        <div className="ps-install">
          <Ring pct={100} done />
        </div>
      )}
    </QuietDialog>
  );
}

/**
 * These are also the names of the bridge's methods, which ask() calls by them. Only 'start' passes
 * a choice along.
 */
type Verb = 'status' | 'start' | 'retry' | 'cancel';

/** A run that was over before the sheet came up is none of its own. */
function useSetupStatus(): {
  status: PrivateSetupStatus | null;
  ask(verb: Verb, chosen?: string[]): Promise<void>;
} {
  const [status, setStatus] = useState<PrivateSetupStatus | null>(null);
  // The function itself is handed over, so the time is taken once, at the first render.
  const [openedAt] = useState(Date.now);
  const take = (next: PrivateSetupStatus): void => {
    const { run } = next;
    // Without this a sheet opened for another pack would find the earlier run done, go straight to
    // 'ready' and fly away. A run finished at 5000 is shown as idle in a sheet opened at 9000; one
    // finished at 9500 counts.
    const isOld = run.phase === 'done' && run.finishedAt < openedAt;
    setStatus(isOld ? { ...next, run: { phase: 'idle' } } : next);
  };
  const ask = async (verb: Verb, chosen: string[] = []): Promise<void> => {
    const bridge = privateSetupBridge();
    const answer = await (verb === 'start' ? bridge?.start(chosen) : bridge?.[verb]());
    // With no bridge there is no answer, and a refusal is explained elsewhere; in both cases the
    // status stays as it was.
    if (answer && !explainPrivateModeRefusal(answer)) take(answer);
  };
  // The effect below runs only once, so it reaches the functions of the latest render through this
  // ref.
  const current = useRef({ take, ask });
  current.current = { take, ask };
  useEffect(() => {
    // Listening starts before the first question, so a change that comes while the answer is under
    // way is heard too.
    const end = privateSetupBridge()?.onChange((next) => current.current.take(next));
    void current.current.ask('status');
    return end;
  }, []);
  return { status, ask };
}

/** The person sees that it is done; then the sheet leaves for the switch. */
function useLanding(isReady: boolean): void {
  // The wait lets the tick be seen. The request is settled only after the flight, since it is the
  // sheet itself that flies. If the sheet goes or the step changes before the time is up, the
  // timer is cleared and nothing is settled from here.
  useEffect(() => {
    if (!isReady) return;
    const timer = setTimeout(async () => {
      await flyToSwitch();
      settlePrivateSetup(true);
    }, TICK_MS);
    return () => clearTimeout(timer);
  }, [isReady]);
}

/**
 * Can be shown before the status has come; introLists() takes null as well.
 */
function Intro({ status }: { status: PrivateSetupStatus | null }): ReactNode {
  const { t } = useTranslation();
  const lists = introLists(status);
  return (
    <>
      <p className="ps-why">{t('privateSetup.why')}</p>
      <div className="ps-intro">
        {(['yes', 'no'] as const).map((which) => (
          <section key={which}>
            <h3>{t(`privateSetup.${which}`)}</h3>
            <ul>
              {lists[which].map((id) => (
                <Row key={id} ok={which === 'yes'} text={t(`privateSetup.intro.${id}`)} />
              ))}
            </ul>
          </section>
        ))}
      </div>
    </>
  );
}

function Requirements({ status }: { status: PrivateSetupStatus }): ReactNode {
  const { t } = useTranslation();
  // The platform decides whether there is a row for the system version: only a Mac gets one.
  const rows = requirements(status, platformWord(platformForName()));
  return (
    <ul className="ps-needs" aria-label={t('privateSetup.needs')}>
      {rows.map(({ id, ok }) => (
        <Row key={id} ok={ok} text={t(`privateSetup.need.${id}.${ok ? 'ok' : 'missing'}`)} />
      ))}
    </ul>
  );
}

function Row({ ok, text }: { ok: boolean; text: string }): ReactNode {
  const Mark = ok ? Check : X;
  // A false value would still be written out as an attribute; undefined leaves it off, so a style
  // can go by its mere presence.
  return (
    <li className="ps-row" data-ok={ok || undefined}>
      <Mark size={15} strokeWidth={2.4} aria-hidden="true" />
      {text}
    </li>
  );
}

/** Whoever has a model of their own needs none of ours. */
function OwnModel({ status }: { status: PrivateSetupStatus }): ReactNode {
  const { t } = useTranslation();
  // If the status doesn't list a text pack at all, setupStep() calls that unsupported too, and the
  // platform is given as the reason.
  const reason = packIn(status, 'text')?.reason ?? 'platform';
  return (
    <>
      <p className="ps-why">{t(`privateSetup.reason.${reason}`)}</p>
      <p className="ps-why">
        {t('privateSetup.ownModel')} <code>LX_DEVICE_ENGINE</code> <code>LX_DEVICE_MODEL</code>
      </p>
    </>
  );
}
