// What happens when a screen breaks: the rest of the window stays where it can, the person gets a way on, and the
// developers hear what kind of fault it was.
import { CloudAlert } from 'lucide-react';
import { Component, type ErrorInfo, type ReactNode, useState } from 'react';
import { maskMessage } from '#shared/telemetry/message-mask.ts';
import { Button } from '../kit/controls/button.tsx';
import { createLogger } from '../log/logger.ts';
import { useTranslation } from '../words/provider.tsx';
import { hardRecover, loadAhead, recoverIfChunkError } from './deploy-resilience.ts';
import { messageOf } from './message-of.ts';
import { NoticeScreen } from './notice-screen.tsx';

export const loadCrashReport = () => import('./crash-report.ts');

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
      onError={report}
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

/** Whatever helps by itself comes first. What tells the developers has come after the first screen. */
function report(error: unknown): void {
  if (recoverIfChunkError(messageOf(error))) return;
  void loadAhead(async () => (await loadCrashReport()).beaconRuntimeError(error));
}

const log = createLogger('boot');
