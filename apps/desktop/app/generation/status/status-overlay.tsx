// Stands over a page while an AI writes it: the page as it grows, how far it is, what Vyr thinks, and something to do
// until it is ready.
import { Bell, BellRing, Check, Gamepad2, Link } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { readParsedHtml } from '#shared/page/dom/parsed-html.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { AiMark } from '../../core/kit/marks/ai-mark.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { linkForOthers } from '../../core/service/link-for-others.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { PageSkeleton } from '../../editor/frame/document-frame-pane.tsx';
import { previewBaseHref } from '../../editor/streaming/stream-preview.ts';
import { StreamingPageFrame } from '../../editor/streaming/streaming-page-frame.tsx';
import { genNotifyPermission, sendTestGenNotification } from '../notifications/finished.ts';
import { buildGenFocusUrl, deriveGenName } from '../notifications/focus-address.ts';
import { askWhenLeft, requestGenNotifyPermissionInteractive } from '../notifications/permission.ts';
import { fetchGenWaitGameConfig, offersWaitGame } from '../wait-games/game-switches.ts';
import { formatElapsedTime, formatEtaShort } from './clocks.ts';
import { PageStrip } from './page-strip.tsx';
import { ThinkingPanel } from './thinking-panel.tsx';
import { useJob } from './use-job.ts';
import './status-overlay.css';

const WaitGameArea = lazyNamed(() => import('../wait-games/game-area.tsx'), 'WaitGameArea');

export interface GenStatusOverlayProps {
  /** Another path is another overlay: give it as the `key`, too. */
  filePath: string;
  /** "file" for a change of one page, "folder" for something new. */
  kind: 'file' | 'folder';
  /** The page as far as it is written. */
  liveStreamContent: string;
  liveStatus: 'generating' | 'done';
  /** The page of the chosen design, until there is something to see. */
  seedHtml?: string | null;
  /** The person sees the page in the editor already: only what is known of the run stands beside it. */
  contentVisibleInEditor?: boolean;
  onStop(): void;
  /** The run goes on, and the person does something else. */
  onDismiss(): void;
}

export const GAME_AFTER_MS = 10_000;
const COPIED_MS = 2000;

export function GenStatusOverlay(props: GenStatusOverlayProps): ReactNode {
  const { filePath, kind, liveStatus, contentVisibleInEditor = false } = props;
  const { t } = useTranslation();
  const isDone = liveStatus === 'done';
  const job = useJob(filePath, isDone);
  const { filesTotal = 0, filesDone = 0 } = job.progress;
  const name = deriveGenName(filePath) ?? '';
  const [isPlaying, setPlaying] = useState(false);
  const hasGame = useGameOffer(job.elapsedMs >= GAME_AFTER_MS);
  useEffect(askWhenLeft, []);
  return (
    <div
      className="gen-status"
      data-beside={contentVisibleInEditor || undefined}
      aria-busy={!isDone}
      data-testid="page-being-written"
    >
      {!contentVisibleInEditor && <LivePage {...props} />}
      <aside className="gen-status-panel" aria-label={t('genWait.label')}>
        <header>
          <AiMark size={28} tone="brand" state={isDone ? 'idle' : 'working'} />
          <h2>
            <span role="status">{t(isDone ? 'genWait.done' : `genWait.${kind}`, { name })}</span>
          </h2>
        </header>
        <div className="gen-status-way">
          <b>{job.percent}%</b>
          <progress max={100} value={job.percent} aria-label={t('aiStatus.progress')} />
          <p>
            <span>{formatElapsedTime(job.elapsedMs / 1000, t('genWait.seconds'))}</span>
            {job.leftMs !== null && job.leftMs > 0 && (
              <span>{t('genWait.left', { time: formatEtaShort(job.leftMs / 1000) })}</span>
            )}
          </p>
        </div>
        {filesTotal > 1 && <PageStrip total={filesTotal} done={filesDone} isGenerating={!isDone} />}
        <ThinkingPanel text={job.thinking} label={t('genWait.thinking')} />
        {isPlaying && <WaitGameArea />}
        <footer>
          {hasGame && !isPlaying && (
            <Button look="outline" onClick={() => setPlaying(true)}>
              <Gamepad2 size={16} aria-hidden="true" />
              {t('genWait.play')}
            </Button>
          )}
          <NotifyButton />
          <CopyLink filePath={filePath} />
          <span className="gen-status-ways-out">
            <Button onClick={props.onDismiss}>{t('genWait.elsewhere')}</Button>
            <Button onClick={props.onStop} disabled={isDone}>
              {t('aiStatus.stop')}
            </Button>
          </span>
        </footer>
      </aside>
    </div>
  );
}

function LivePage({ filePath, liveStreamContent: html, seedHtml = null }: GenStatusOverlayProps): ReactNode {
  const { t } = useTranslation();
  const [isPainted, setPainted] = useState(false);
  return (
    <div className="gen-status-page">
      <StreamingPageFrame
        html={isPainted || showsSomething(html) ? html : ''}
        seed={seedHtml}
        baseHref={previewBaseHref(filePath, location.origin)}
        title={t('aiStatus.watched')}
        onFirstPaint={() => setPainted(true)}
      />
      {!isPainted && !seedHtml && <PageSkeleton />}
    </div>
  );
}

/** A head that is half written, or an empty frame of the page, is less to look at than the skeleton. */
function showsSomething(html: string): boolean {
  return readParsedHtml(html, ({ body }) => {
    for (const unseen of body.querySelectorAll('script, style')) unseen.remove();
    return /[\p{L}\p{N}]/u.test(body.textContent) || body.querySelector('img, svg, video') !== null;
  });
}

/** Not for short waits, and only where the service lets people play. */
function useGameOffer(isLongWait: boolean): boolean {
  const [isOffered, setOffered] = useState(false);
  useEffect(() => {
    if (!isLongWait) return;
    let isGone = false;
    void fetchGenWaitGameConfig().then((config) => isGone || setOffered(offersWaitGame(config)));
    return () => {
      isGone = true;
    };
  }, [isLongWait]);
  return isOffered;
}

function NotifyButton(): ReactNode {
  const { t } = useTranslation();
  const [permission, setPermission] = useState(genNotifyPermission);
  if (permission === 'granted') {
    return (
      <p className="gen-status-told">
        <BellRing size={16} aria-hidden="true" />
        {t('genWait.notified')}
        <TryNotice />
      </p>
    );
  }
  if (permission !== 'default') return null;
  return (
    <Button
      look="outline"
      onClick={() =>
        void requestGenNotifyPermissionInteractive().then(() => setPermission(genNotifyPermission()))
      }
    >
      <Bell size={16} aria-hidden="true" />
      {t('genWait.notify')}
    </Button>
  );
}

/** Many devices keep notices back for reasons of their own. */
function TryNotice(): ReactNode {
  const { t } = useTranslation();
  const send = () => {
    const outcome = sendTestGenNotification({ body: t('genWait.tryNoticeBody') });
    if (outcome !== 'shown') showToast(t('genWait.tryNoticeFailed'), { kind: 'info' });
  };
  return (
    <Button look="plain" onClick={send}>
      {t('genWait.tryNotice')}
    </Button>
  );
}

function CopyLink({ filePath }: { filePath: string }): ReactNode {
  const { t } = useTranslation();
  const [copiedAt, setCopiedAt] = useState(0);
  useEffect(() => {
    if (!copiedAt) return;
    const timer = setTimeout(setCopiedAt, COPIED_MS, 0);
    return () => clearTimeout(timer);
  }, [copiedAt]);
  const copy = async () => {
    try {
      await navigator.clipboard.writeText(linkForOthers(buildGenFocusUrl(filePath) ?? '/app/'));
      setCopiedAt(Date.now());
    } catch {
      // The browser refuses it.
    }
  };
  const Icon = copiedAt ? Check : Link;
  return (
    <IconButton
      look="outline"
      label={t(copiedAt ? 'genWait.copied' : 'genWait.copyLink')}
      onClick={() => void copy()}
    >
      <Icon size={16} aria-hidden="true" />
    </IconButton>
  );
}
