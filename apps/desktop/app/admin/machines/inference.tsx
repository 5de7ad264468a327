// The service's own AI server: whether it serves, and starting, stopping and passing it over.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import type { InferenceAnswer, InferenceStatus, InferenceTest } from '#shared/service/admin/machines.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { showConfirmOverlay } from '../../core/kit/notices/notices.ts';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { createLogger } from '../../core/log/logger.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { LiveHead } from '../kit/live-head.tsx';
import { Panel } from '../kit/pieces.tsx';
import { type Tone, toned } from '../kit/tones.ts';
import { adminFetch } from '../requests/admin-fetch.ts';
import { usePolledFetch } from '../requests/polled-fetch.ts';
import '../../core/staff/staff.css';
import { formatDuration, stateLabel } from './inference-words.ts';
import './machines.css';

/**
 * Polls the inference server's status every 5 seconds and draws it as a banner, pills, four action
 * buttons and a list of details. A press posts the action, keeps what the server said of it, and
 * looks again after 1.5 seconds; the flash then goes by itself when a later status shows the
 * change to be over. The test panel keeps its own state and its own request, apart from the
 * actions. The pills and the banner are exported and depend on nothing but their props and the
 * translations.
 */
const log = createLogger('sys-admin-inference');
const PATH = '/api/v1/sys-admin/inference';
/** A start takes longer than the one look after it. */
const AGAIN_MS = 5000;
const LOOKS_AGAIN_MS = 1500;

export function SysAdminInference(): ReactNode {
  const live = usePolledFetch<InferenceStatus>(PATH, AGAIN_MS);
  const { data: status, loading, refresh } = live;
  const { busy, flash, error, callAction } = useActions(status, refresh);
  // Each keeps its place: a button that a colleague's press makes its opposite would be pressed for what it was.
  const button = (action: string, label: string, isDone: boolean): ReactNode => (
    <Button
      look="outline"
      aria-disabled={busy || isDone}
      onClick={() => {
        // `aria-disabled` is only an attribute and keeps the button focusable, so the handler
        // itself has to ignore an action that is already done. `callAction` does the same for a
        // press while another is under way.
        if (!isDone) void callAction(action);
      }}
    >
      {label}
    </Button>
  );
  return (
    <div className="pst-section">
      <LiveHead title="Inference server" live={live} />
      {!status && loading && <Skeleton h={320} r={10} />}
      {status && (
        <>
          <ModeBanner mode={status.mode} address={status.devUrl} />
          <div className="sam-states">
            <ServingIndicator serving={status.serving} />
            <StatePill state={status.state} />
            {/* A server that doesn’t serve is sent nothing, either. */}
            <FlagPill forceCold={status.forceCold || status.serving === false} />
          </div>
          <div className="pst-buttons">
            {button('start', 'Start the server', status.enabled)}
            {button('stop', 'Stop the server', !status.enabled)}
            {button('route-locally', 'Send calls to the server', !status.forceCold)}
            {button('force-cold', 'Send calls to the vendors', status.forceCold)}
            <span role="status">{flash}</span>
          </div>
          {error && (
            <p className="sam-error" role="alert">
              {error}
            </p>
          )}
          <Details {...status} />
          <Test />
        </>
      )}
    </div>
  );
}

/**
 * Works on the status of the latest render: whether a stop needs a question, and how long a flash
 * lasts, are both read from it. Without a status nothing can be called.
 */
function useActions(status: InferenceStatus | undefined, refresh: () => void) {
  const { t } = useTranslation();
  const [busy, setBusy] = useState(false);
  const [said, setSaid] = useState<{ text: string; state: string } | null>(null);
  const [error, setError] = useState<string | null>(null);
  // "The server is stopping" is over once it has stopped.
  const isOver = said && status && ![said.state, 'pending', 'stopping'].includes(status.state);
  // Start pressed at "stopped": the words stay through "stopped" and "pending", and go at
  // "running". Stop pressed at "running": they stay through "running" and "stopping", and go at
  // "stopped".
  const flash = isOver ? null : said?.text;
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // A look that is still due when the section closes is called off.
  useEffect(() => () => clearTimeout(timer.current), []);

  async function callAction(action: string): Promise<void> {
    if (!status || busy) return;
    // Only a stop that meets a server between states asks first, such as one that is switched on
    // but still "pending". One that is running is stopped at once.
    if (action === 'stop' && status.enabled && status.state !== 'running') {
      const state = stateLabel(status.state, t);
      const isSure = await showConfirmOverlay(t('sysadmin.inference.confirmStopMessage', { state }), {
        title: t('sysadmin.inference.confirmStopTitle'),
        confirmLabel: t('sysadmin.inference.confirmStopLabel'),
        danger: true,
      });
      if (!isSure) return;
    }
    // Set only after the question, so that every return above leaves the buttons usable.
    setBusy(true);
    // The words of the last action go before the next is sent, or they would be taken for its
    // answer.
    setSaid(null);
    try {
      const answer = await adminFetch(`${PATH}/${action}`, { method: 'POST' });
      // `Object(null)` is an empty object, so a body that is no JSON can still be taken apart.
      // Then `ok` is undefined, which is not false, and the HTTP status alone decides.
      const { ok, error, message } = Object(await answer.json().catch(() => null)) as InferenceAnswer;
      // A 200 may still carry `ok: false`. Without an error text that reads "POST stop → 200".
      if (!answer.ok || ok === false) {
        setError(error || `POST ${action} → ${answer.status}`);
      } else {
        // `status` is still that of the render in which the button was pressed, however long the
        // request took. So the state kept is the one from before the action, which the flash is
        // measured against.
        setSaid({ text: message || `${action} issued`, state: status.state });
        timer.current = setTimeout(refresh, LOOKS_AGAIN_MS);
      }
    } catch (failure) {
      log.error(`action ${action} failed`, failure);
      setError(wordsOf(failure));
    }
    // Reached after success, refusal and exception alike, since the catch throws nothing on.
    setBusy(false);
  }
  return { busy, flash, error, callAction };
}

/**
 * Anything can be thrown in JavaScript, so what is no Error is turned into text.
 */
const wordsOf = (failure: unknown): string => (failure instanceof Error ? failure.message : String(failure));

export function ModeBanner({ mode, address = '' }: { mode: string; address?: string }): ReactNode {
  const { t } = useTranslation();
  // The usual mode needs no banner. Of the others, "dev-ollama" gets the good tone and its
  // address; every other value is described as not configured.
  if (mode === 'production') return null;
  const isDev = mode === 'dev-ollama';
  return (
    <p className="sam-banner" {...toned(isDev ? 'good' : 'warn')}>
      <strong>
        {t(isDev ? 'sysadmin.inference.modeDevLabel' : 'sysadmin.inference.modeNotConfiguredLabel')}
      </strong>{' '}
      {isDev
        ? t('sysadmin.inference.modeDevDetail', { url: address })
        : t('sysadmin.inference.modeNotConfiguredDetail')}
    </p>
  );
}

export function ServingIndicator({ serving }: { serving?: boolean }): ReactNode {
  const { t } = useTranslation();
  // `undefined` is kept apart from `false`: nobody knows yet is neutral, doesn't serve is bad.
  const [tone, key]: [Tone, string] =
    serving === undefined
      ? ['neutral', 'sysadmin.inference.servingUnknown']
      : serving
        ? ['good', 'sysadmin.inference.servingUp']
        : ['bad', 'sysadmin.inference.servingDown'];
  return (
    <span className="sa-pill sam-serving" {...toned(tone)}>
      <i aria-hidden="true" />
      {t(key)}
    </span>
  );
}

export function FlagPill({ forceCold }: { forceCold: boolean }): ReactNode {
  const { t } = useTranslation();
  return (
    <span className="sa-pill" {...toned(forceCold ? 'warn' : 'good')}>
      ● {t(forceCold ? 'sysadmin.inference.fallbackActive' : 'sysadmin.inference.routingLocally')}
    </span>
  );
}

/**
 * A state that isn't listed, such as "stopped", gives undefined, and `toned` then falls back to
 * its default, neutral.
 */
const STATE_TONES: Readonly<Record<string, Tone>> = {
  running: 'good',
  pending: 'warn',
  stopping: 'warn',
  'shutting-down': 'bad',
  terminated: 'bad',
};

export function StatePill({ state }: { state: string }): ReactNode {
  const { t } = useTranslation();
  return (
    <span className="sa-pill" {...toned(STATE_TONES[state])}>
      ● {stateLabel(state, t)}
    </span>
  );
}

/**
 * The uptime is compared with undefined rather than tested for truth, so that a server up for 0
 * seconds gets a duration and not the dash.
 */
function Details({ model, instanceId, instanceType, uptimeSec, enabled }: InferenceStatus): ReactNode {
  const { t } = useTranslation();
  return (
    <Panel title="Server">
      <dl className="sam-kv">
        <KV label="Switched on" tone={enabled ? 'good' : 'muted'}>
          {enabled ? 'Yes' : 'No'}
        </KV>
        <KV label="Up for">{uptimeSec === undefined ? '—' : formatDuration(uptimeSec, t)}</KV>
        <KV label="Model" mono>
          {model}
        </KV>
        <KV label="Instance" mono>
          {instanceId}
        </KV>
        <KV label="Instance type" mono>
          {instanceType}
        </KV>
      </dl>
    </Panel>
  );
}

interface KVProps {
  label: string;
  mono?: boolean;
  tone?: 'good' | 'warn' | 'muted';
  children: ReactNode;
}

/**
 * React leaves out an attribute whose value is undefined, so a plain entry carries neither
 * `data-mono` nor `data-tone`.
 */
function KV({ label, mono, tone, children }: KVProps): ReactNode {
  return (
    <div>
      <dt>{label}</dt>
      <dd data-mono={mono} data-tone={tone}>
        {children}
      </dd>
    </div>
  );
}

/** Has the server write one short answer. */
function Test(): ReactNode {
  const [testing, setTesting] = useState(false);
  const [result, setResult] = useState<InferenceTest | null>(null);
  async function runTest(): Promise<void> {
    setTesting(true);
    // Clears the earlier result, so that it can't be read as that of the test now running.
    setResult(null);
    try {
      const answer = await adminFetch(`${PATH}/test`, { method: 'POST' });
      // Stands in for a body that is no JSON, or is null: a 502 with an HTML page becomes "HTTP
      // 502". A body that can be read counts as it is, whatever the status, since it may say more.
      const unread: InferenceTest = { ok: false, error: `HTTP ${answer.status}` };
      setResult(((await answer.json().catch(() => null)) as InferenceTest | null) ?? unread);
    } catch (failure) {
      log.error('test completion failed', failure);
      setResult({ ok: false, error: wordsOf(failure) });
    }
    setTesting(false);
  }
  return (
    <Panel
      title="Test"
      subtitle="The server writes one short answer."
      actions={
        <Button look="outline" busy={testing} onClick={() => void runTest()}>
          Run a test
        </Button>
      }
    >
      <div role="status">
        {result ? <TestResult {...result} /> : !testing && <span className="sam-unknown">No test yet.</span>}
      </div>
    </Panel>
  );
}

/**
 * `||` also replaces an empty error text. Below, the model and the time are joined only where they
 * exist, so that no lone dot is left; 0 ms counts as a time.
 */
function TestResult({ ok, error, model, reply, ms }: InferenceTest): ReactNode {
  if (!ok) return <p className="sam-error">{error || 'It has failed, and doesn’t say why.'}</p>;
  return (
    <>
      <p dir="auto">{reply}</p>
      <small>{[model, ms !== undefined && `${ms} ms`].filter(Boolean).join(' · ')}</small>
    </>
  );
}
