// Vyr at the end of a conversation: what it does while it answers, and afterwards what the person could say next.
import { type ReactNode, useState } from 'react';
import { CHAT_LIMIT } from '#shared/chat/chat-events.ts';
import type { ChatArtifact, ChatMessage } from '#shared/chat/chat-thread.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { ChatNextSteps } from '../chips/chip-rows.tsx';
import { type ChatMode, ChatModeChoice, type ModeChoice, modeChoicesOf } from '../chips/mode-choice.tsx';
import { pickNextSteps } from '../chips/next-steps.ts';
import type { ChipHandlers } from '../chips/run-chip.tsx';
import { TurnFace } from '../mood/turn-face.tsx';
import { liveTurns } from '../store/chat-store.ts';
import type { LastHandoff } from '../store/handoffs.ts';
import type { ChatTurn } from '../store/turn.ts';
import { videoOffered } from '../video/offered.ts';

export interface PresenceProps {
  turnKey: string;
  /** The last message of the conversation. */
  last: ChatMessage | undefined;
  artifacts: readonly ChatArtifact[];
  handlers: ChipHandlers;
  onChoose(choice: ModeChoice): void;
  /** Something that was to be made and wasn't; it can be taken up again. */
  resume: LastHandoff | null;
  onResume(): void;
  /** Something is being built or made. */
  isBusy: boolean;
}

export function Presence(props: PresenceProps): ReactNode {
  const { t } = useTranslation();
  const { last } = props;
  // The selector turns the whole turn into one short string, so two states of a growing text give
  // equal results.
  const heard = useStore(liveTurns, (turns) => doingOf(turns.get(props.turnKey)));
  // A last message that is still streaming counts as writing, whatever the live turn says and even
  // if there is none.
  const doing = last?.status === 'streaming' ? 'writing' : heard;
  if (!last && !doing) return null;
  // A failure comes from the live turn or, once nothing is going on, from the stored message. When
  // a new turn is thinking below a failed answer, `doing` is 'thinking' and the old error no
  // longer counts.
  const hasFailed = doing === 'failed' || (doing === '' && last?.status === 'error');
  // What could be said next appears when nothing is being done or the turn has failed, and in both
  // cases just while nothing is being built.
  return (
    <div className="cht-presence" data-doing={doing || undefined}>
      <TurnFace turnKey={props.turnKey} isBuilding={props.isBusy} hasFailed={hasFailed} />
      {doing && doing !== 'failed' ? (
        <span className="cht-doing">{t(`chat.doing.${doing}`)}</span>
      ) : (
        !props.isBusy && <Next {...props} hasFailed={hasFailed} />
      )}
    </div>
  );
}

function Next(props: PresenceProps & { hasFailed: boolean }): ReactNode {
  const { t } = useTranslation();
  const { last, artifacts, handlers, resume, hasFailed } = props;
  // Stands in below for the message's own error code, when the last message carries none.
  const error = useStore(liveTurns, (turns) => turns.get(props.turnKey)?.error);
  const hasVideo = useStore(videoOffered);
  // Next is taken off the screen while an answer is under way, so the choice starts at 'cowrite'
  // again after each one.
  const [picked, setPicked] = useState<ChatMode>('cowrite');
  // After a failure the mode choice is passed over, so that the next steps can offer what fits an
  // error. Without choices among the replies the steps follow as well.
  const choices = hasFailed ? undefined : modeChoicesOf(last?.replies ?? []);
  if (choices)
    return (
      <ChatModeChoice
        choices={choices}
        picked={picked}
        onPick={setPicked}
        onChoose={props.onChoose}
        disabled={handlers.disabled}
      />
    );
  // Just what the last message has made. Uploads are the person's own files and would otherwise
  // count as results.
  const made = artifacts.filter(({ kind, messageId }) => kind !== 'upload' && messageId === last?.id);
  // Saving is suggested when there is a handler for it and at least one new result is unsaved. The
  // question about a film looks at the artifacts of the whole conversation, the others at those of
  // the last message.
  const steps = pickNextSteps({
    error: hasFailed,
    limit: (last?.errorCode ?? error) === CHAT_LIMIT,
    replies: last?.replies,
    unsavedFile: handlers.onSave !== undefined && made.some(({ saved }) => !saved),
    made: made.some(({ kind }) => kind === 'page') ? 'page' : null,
    available: hasVideo ? ['video'] : [],
    videoInThread: artifacts.some(({ fileKind }) => fileKind === 'video'),
  });
  return (
    <>
      {resume && (
        <Button look="outline" testId="chat-resume" onClick={props.onResume}>
          {t('chat.resume', { name: resume.handoff.title })}
        </Button>
      )}
      <ChatNextSteps chips={steps} handlers={handlers} />
    </>
  );
}

/**
 * The empty string means that nothing is going on. Each of the others but 'failed' is also the end
 * of a `chat.doing.` key, so a new one needs its words there.
 */
type Doing = '' | 'thinking' | 'searching' | 'reading' | 'writing' | 'making' | 'drawing' | 'failed';

/** Changes with what Vyr does, not with each word. */
function doingOf(turn: ChatTurn | undefined): Doing {
  if (!turn) return '';
  // A finished turn is done with even if `making` or `text` is still filled, so this has to come
  // before those are looked at.
  if (turn.done) return turn.error ? 'failed' : '';
  const { making, activity, text } = turn;
  // The order decides: making outranks text, and text outranks an activity. A turn with some text
  // that makes a page and an image is 'drawing'; with the page alone it is 'making'; with text and
  // a search it is 'writing'.
  if (making.length > 0) return making.some(({ kind }) => kind === 'image') ? 'drawing' : 'making';
  if (text) return 'writing';
  return activity ? (activity.kind === 'search' ? 'searching' : 'reading') : 'thinking';
}
