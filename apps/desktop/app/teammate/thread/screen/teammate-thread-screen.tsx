// The teammate's main screen: whom the person can ask, and the open thread beside it.
import { X } from 'lucide-react';
import { type ReactNode, useCallback, useEffect, useMemo, useState } from 'react';
import { IconButton } from '../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { type TeammateModel, useTeammate } from '../../model/use-teammate.ts';
import { drafts, openDrafts, setDraft } from '../composer/drafts.ts';
import { type ConnectionsClient, NO_CONNECTIONS } from '../connections/connections-client.ts';
import { W3Layer, W3Slot } from '../extensions/layers.tsx';
import { PreviewProvider } from '../previews/use-received-preview.tsx';
import { ThreadRail } from '../rail/thread-rail.tsx';
import type { SheetName } from '../thread-env.ts';
import { pickThread } from '../view-model/start-thread.ts';
import { threadsOf } from '../view-model/threads.ts';
import './screen.css';
import { Loading, StateMessage } from './state-message.tsx';
import { ThreadView } from './thread-view.tsx';
import { useDecisions } from './use-decisions.ts';
import { useNarrow } from './use-narrow.ts';
import { useThreadEnv } from './use-thread-env.ts';

export interface ThreadScreenProps {
  host: TeammateHost;
  conn?: ConnectionsClient;
  /** The team that the person has chosen elsewhere in the app. */
  workspaceId?: string | null;
  /** The thread that opens first; without one, what waits or was last. */
  startThread?: string | null;
  /** Absent where there is nothing to go back to. */
  onClose?: () => void;
}

export function TeammateThreadScreen({ host, workspaceId = null, ...more }: ThreadScreenProps): ReactNode {
  const { t } = useTranslation();
  const tm = useTeammate(host, { workspaceId });
  const { phase, me } = tm.state;
  useEffect(() => openDrafts(me?.userId ?? ''), [me?.userId]);
  return (
    <div className="tm" data-testid="teammate">
      {phase === 'ready' && (
        <PreviewProvider hostKey={host}>
          <Threads {...more} host={host} tm={tm} />
        </PreviewProvider>
      )}
      {phase === 'loading' && <Loading />}
      {phase !== 'ready' && phase !== 'loading' && (
        <StateMessage
          title={t('teammate.thread.notOpened')}
          line={t('teammate.thread.notOpenedLine')}
          action={{ label: t('teammate.thread.tryAgain'), onClick: () => void tm.actions.refresh() }}
          testId={phase}
        />
      )}
      <W3Layer tm={tm} host={host} />
    </div>
  );
}

type ThreadsProps = Omit<ThreadScreenProps, 'workspaceId'> & { tm: TeammateModel };

function Threads({ host, tm, conn = NO_CONNECTIONS, startThread = null, onClose }: ThreadsProps): ReactNode {
  const { t } = useTranslation();
  const { state } = tm;
  const narrow = useNarrow();
  const threads = useMemo(
    () => threadsOf(state, { now: Date.now(), connections: conn.list }),
    [state, conn.list],
  );
  const [chosen, setChosen] = useState(startThread);
  const [isAtRail, setAtRail] = useState(startThread === null);
  const [sheet, setSheet] = useState<SheetName | null>(null);
  const openThread = useCallback((key: string, text?: string): void => {
    if (text !== undefined) setDraft(key, text);
    setChosen(key);
    setAtRail(false);
  }, []);
  const openYou = useCallback(() => setSheet('settings'), []);
  const th = threads.find(({ key }) => key === chosen) ?? pickThread(threads) ?? undefined;
  const isKnown = state.people.length > 0;
  useEffect(() => {
    // The people come a moment later than the rest. Nothing that arrives may change the thread in which somebody writes.
    if (chosen === null && th && (isKnown || isWriting(th.key))) setChosen(th.key);
  }, [chosen, th, isKnown]);
  const decisions = useDecisions(state.received);
  const env = useThreadEnv(th, { tm, host, conn, decisions, openThread, openSheet: setSheet, openYou });
  return (
    <>
      {(!narrow || isAtRail) && (
        <aside className="tt-side">
          <div className="tt-side-head">
            <h2>{t('teammate.thread.toThreads')}</h2>
            {onClose && (
              <IconButton label={t('teammate.thread.close')} testId="teammate-close" onClick={onClose}>
                <X size={18} />
              </IconButton>
            )}
          </div>
          <ThreadRail
            threads={threads}
            current={narrow ? null : (th?.key ?? null)}
            tm={tm}
            sentName={(targetId) => decisions.sentNote(targetId)?.title}
            onOpen={openThread}
            onOpenYou={openYou}
          />
          {env && <W3Slot name="railFoot" env={env} />}
        </aside>
      )}
      {env && (!narrow || !isAtRail) && (
        <ThreadView
          key={env.th.key}
          env={env}
          decidedHere={decisions.decidedHere}
          prefer={null}
          onBack={narrow ? () => setAtRail(true) : undefined}
        />
      )}
      {env && sheet && <W3Slot name={sheet} env={env} onClose={() => setSheet(null)} />}
    </>
  );
}

function isWriting(threadKey: string): boolean {
  return Boolean(drafts.get()[threadKey] || document.activeElement?.closest('.tt-composer'));
}
