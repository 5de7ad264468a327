// What happens when a screen breaks: the rest of the window stays where it can, the person gets a way on, and the
// developers hear what kind of fault it was.
import { CloudAlert } from 'lucide-react';
import { Component, type ErrorInfo, type ReactNode, useState } from 'react';
import { shapeStoredPath } from '#shared/telemetry/address-shapes.ts';
import { type ClientErrorReport, VALID_KINDS } from '#shared/telemetry/client-errors.ts';
import { maskMessage } from '#shared/telemetry/message-mask.ts';
import { LOG_ROUTE } from '../analytics/event-buffer.ts';
import { ANON_ID_KEY, stored } from '../analytics/stored.ts';
import { hasAnalyticsConsent } from '../consent/cookies.ts';
import { isLocalContext } from '../host/host.ts';
import { Button } from '../kit/controls/button.tsx';
import { createLogger } from '../log/logger.ts';
import { useTranslation } from '../words/provider.tsx';
import { hardRecover, recoverIfChunkError } from './deploy-resilience.ts';
import { NoticeScreen } from './notice-screen.tsx';

export interface ErrorBoundaryProps {
  /** Names the boundary in the log. */
  label: string;
  onError?(error: unknown, info: ErrorInfo): void;
  fallback(error: unknown): ReactNode;
  children: ReactNode;
}

/** Shows its fallback from the first error that its children throw while they are drawn. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, { failure: { error: unknown } | null }> {
  override state: { failure: { error: unknown } | null } = { failure: null };

  static getDerivedStateFromError(error: unknown): { failure: { error: unknown } } {
    return { failure: { error } };
  }

  override componentDidCatch(error: unknown, info: ErrorInfo): void {
    log.error(`[error-boundary] ${this.props.label}`, maskMessage(messageOf(error)).slice(0, 120));
    this.props.onError?.(error, info);
  }

  override render(): ReactNode {
    const { failure } = this.state;
    return failure ? this.props.fallback(failure.error) : this.props.children;
  }
}

/** Around the whole shell. */
export function AppErrorBoundary({ children }: { children: ReactNode }): ReactNode {
  return (
    <ErrorBoundary
      label="root"
      onError={beaconRuntimeError}
      fallback={(error) => (
        <CrashScreen
          message={messageOf(error)}
          onReload={() => hardRecover()}
          onHome={() => hardRecover('/app/')}
        />
      )}
    >
      {children}
    </ErrorBoundary>
  );
}

export interface CrashScreenProps {
  message: string;
  /** Both answer false when unsaved work keeps the page from going. */
  onReload(): Promise<boolean>;
  onHome(): Promise<boolean>;
}

export function CrashScreen({ message, onReload, onHome }: CrashScreenProps): ReactNode {
  const { t } = useTranslation();
  const [isSaving, setSaving] = useState(false);
  const go = (leave: () => Promise<boolean>) => async () => setSaving(!(await leave()));
  return (
    <NoticeScreen
      testId="crash-screen"
      icon={<CloudAlert size={28} strokeWidth={1.7} />}
      title={t('boot.crashTitle')}
      actions={
        <>
          <Button look="primary" testId="crash-reload" onClick={go(onReload)}>
            {t('boot.reload')}
          </Button>
          <Button look="outline" testId="crash-home" onClick={go(onHome)}>
            {t('boot.crashHome')}
          </Button>
        </>
      }
    >
      <p role="status">{t(isSaving ? 'boot.crashSaving' : 'boot.crashBody')}</p>
      {message && (
        <details>
          <summary>{t('boot.crashDetails')}</summary>
          <code>{message.slice(0, 300)}</code>
        </details>
      )}
    </NoticeScreen>
  );
}

/** Tells the service once that the shell broke, in words without content. */
export function beaconRuntimeError(error: unknown): void {
  const message = messageOf(error);
  if (!recoverIfChunkError(message)) beacon('root_render', message, framesOf(error));
}

/** For a failure in a page's own scripts. What those say may be anybody's words, so only its kind and place are told. */
export function beaconPageRuntimeError({ kind, line, col }: ClientErrorReport): void {
  if (isLocalContext() || !VALID_KINDS.has(kind)) return;
  beacon(`page_${kind}`, '', typeof line === 'number' ? `${line}:${Number(col) || 0}` : '');
}

function beacon(kind: string, message: string, stack: string): void {
  const mayTellMore = hasConsent();
  const anonId = mayTellMore ? stored(ANON_ID_KEY) : null;
  const event = {
    name: 'runtime_error',
    anonId: anonId ?? `boundary-${Date.now().toString(36)}`,
    properties: {
      kind,
      message: maskMessage(message).slice(0, 500),
      stack: stack.slice(0, 1000),
      ...(mayTellMore ? { path: shapeStoredPath(location.pathname) } : {}),
    },
    context: mayTellMore ? { userAgent: navigator.userAgent.slice(0, 200) } : {},
  };
  try {
    fetch(LOG_ROUTE, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ events: [event] }),
      keepalive: true,
    }).catch(() => {});
  } catch {
    // The person's way on matters more than the report.
  }
}

const log = createLogger('boot');

function messageOf(error: unknown): string {
  const message = (error as Error | null)?.message;
  return typeof message === 'string' ? message : String(error ?? '');
}

/** The functions and places of our own scripts. The message, which a stack repeats, has been masked once already. */
function framesOf(error: unknown): string {
  const stack = (error as Error | null)?.stack;
  if (typeof stack !== 'string') return '';
  const frames = stack.split('\n').filter((line) => /:\d+:\d+\)?$/.test(line));
  return frames.map((line) => line.trim().replace(/[a-z-]+:\/\/\S*\//i, '')).join('\n');
}

function hasConsent(): boolean {
  try {
    return hasAnalyticsConsent();
  } catch {
    return false;
  }
}
