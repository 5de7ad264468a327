// Vyr's face in a conversation: it shows what happens in the open one, from the first letter that somebody types to the
// smile when an answer has landed.

import { type ReactNode, useMemo, useRef, useState } from 'react';
import { useStore } from '../../core/store.ts';
import { AgentMark } from '../face/agent-mark.tsx';
import type { FaceActivity } from '../face/pose.ts';
import { chat, isAnsweredElsewhere, liveTurns, type OpenThread, threadKey } from '../store/chat-store.ts';
import { drafts } from '../store/drafts.ts';
import type { ChatTurn } from '../store/turn.ts';
import { stepActivity, turnActivity } from './activity.ts';
import { useAgentMood } from './agent-mood.ts';
import { useIsAtField } from './caret-gaze.ts';
import { useFlowStep } from './flow-step.ts';
import { useStreamRate } from './stream-rate.ts';
import { toneOf } from './tone.ts';

const NO_MESSAGES: OpenThread['messages'] = [];

export interface TurnFaceProps {
  turnKey: string;
  size?: number;
  /** Something is being built or made for this conversation. */
  isBuilding: boolean;
  /** The last answer broke off. */
  hasFailed: boolean;
}

export function TurnFace({ turnKey, size = 30, isBuilding, hasFailed }: TurnFaceProps): ReactNode {
  const turn = useStore(liveTurns, (turns) => turns.get(turnKey));
  const open = useStore(chat, (now) => now.open);
  const mood = useAgentMood(turn, open?.messages ?? NO_MESSAGES);
  const textAt = useTextTime(turn);
  const isReplying = turn?.done === false;
  const rate = useStreamRate(turn?.text.length ?? 0, isReplying);
  const step = useFlowStep(isBuilding && !isReplying);
  const atRest = useRestActivity(turnKey);
  const made = useMade(open);
  const said = turn?.said.content ?? '';
  const tone = useMemo(() => toneOf(said), [said]);

  let activity: FaceActivity = atRest;
  if (!isReplying && isAnsweredElsewhere({ open })) activity = 'writing';
  else if (isReplying || mood.turn === 'done' || mood.landedId) activity = turnActivity(turn, textAt);
  else if (isBuilding) activity = stepActivity(step);
  else if (hasFailed && atRest === 'idle') activity = 'error';
  return (
    <AgentMark live size={size} activity={activity} tone={tone} rate={rate} made={made} doneAt={mood.doneAt} />
  );
}

/** The face of a conversation that hasn't begun. */
export function HeroFace(): ReactNode {
  const turnKey = useStore(chat, threadKey);
  return <AgentMark live wake hello size={72} activity={useRestActivity(turnKey)} />;
}

function useRestActivity(turnKey: string): 'listening' | 'idle' {
  const isAtField = useIsAtField();
  const hasText = useStore(drafts, (all) => Boolean(all.get(turnKey)?.text));
  return isAtField && hasText ? 'listening' : 'idle';
}

/** When the turn's text last changed. */
function useTextTime(turn: ChatTurn | undefined): number {
  const last = useRef({ text: '', at: 0 });
  const text = turn?.text ?? '';
  if (text !== last.current.text) last.current = { text, at: text ? Date.now() : 0 };
  return last.current.at;
}

/** How much was made for a conversation since it was opened. */
function useMade(open: OpenThread | null): number {
  const count = open?.artifacts.filter(({ kind }) => kind !== 'upload').length ?? 0;
  const [first, setFirst] = useState({ id: open?.id, count });
  if (first.id !== open?.id) setFirst({ id: open?.id, count });
  return first.id === open?.id ? count - first.count : 0;
}
