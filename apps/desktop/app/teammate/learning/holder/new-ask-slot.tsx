// Below the words of a new ask stands who has sent the like of it before.
import { type ReactNode, useEffect, useState } from 'react';
import type { TeammateAsk } from '#shared/teammate/records/asks.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { useParserWarm } from '../../parser-warm/use-parser-warm.ts';
import { setDraft } from '../../thread/composer/drafts.ts';
import type { SlotProps } from '../../thread/extensions/extension.ts';
import { HolderPreselect } from './holder-preselect.tsx';
import { warmHistory } from './past-shapes.ts';

/** Where one of the team is asked, or could be. */
const KINDS: ReadonlySet<string> = new Set(['self', 'person', 'team']);

export function NewAskSlot({ env, text = '' }: SlotProps): ReactNode {
  const { th, tm, openThread } = env;
  const { sent, people, me, workspaceId } = tm.state;
  const isRead = useReadHistory(sent);
  if (!isRead || !text.trim() || !KINDS.has(th.kind)) return null;
  return (
    <HolderPreselect
      words={text}
      sent={sent}
      people={people}
      meId={me?.userId}
      workspaceId={workspaceId}
      rows={th.userId ? [th.userId] : []}
      onPick={({ userId }) => {
        openThread(`person:${userId}`, text);
        setDraft(th.key, '');
      }}
      onShown={({ score }) => log.debug('[learn] holder proposed', { score: Number(score.toFixed(2)) })}
    />
  );
}

/** Whether all that was asked before has been read. That is done a little at a time, while nothing else happens. */
function useReadHistory(sent: readonly TeammateAsk[]): boolean {
  const isWarm = useParserWarm();
  const [isRead, setRead] = useState(false);
  useEffect(() => {
    if (!isWarm) return;
    let timer: ReturnType<typeof setTimeout>;
    const read = (): void => {
      if (warmHistory(sent)) setRead(true);
      else timer = setTimeout(read, PAUSE_MS);
    };
    timer = setTimeout(read, PAUSE_MS);
    return () => clearTimeout(timer);
  }, [isWarm, sent]);
  return isRead;
}

const PAUSE_MS = 50;
const log = createLogger('learn');
