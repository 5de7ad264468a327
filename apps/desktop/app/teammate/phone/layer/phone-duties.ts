// What the phone's program is kept up to date about while the teammate is open: two numbers for its widgets, the people to
// share with, and how far the person's own asks are, for the lock screen.
import { useEffect } from 'react';
import type { TeammateAsk } from '#shared/teammate/records/asks.ts';
import { isNativeShell } from '../../../core/phone/bridge.ts';
import { LIVE_ASKS_KEY } from '../../../core/session/kept-of-person.ts';
import type { TeammateState } from '../../model/model-state.ts';
import { time, waitsOnMe } from '../../thread/view-model/waiting.ts';
import { rememberPeople, updateWidgets } from '../native/home-screen.ts';
import { type AskPhase, startLive, updateLive } from '../native/live-activity.ts';

/** An ask that is older when it is first seen was made elsewhere, or before the page was loaded. */
const NEW_MS = 2 * 60_000;

export function usePhoneDuties({ people, received, sent, landed, device, phase }: TeammateState): void {
  const isOn = isNativeShell() && phase === 'ready';
  useEffect(() => {
    if (isOn) void rememberPeople(people.filter(({ isMe }) => !isMe));
  }, [isOn, people]);

  const needsYou = received.filter((ask) => waitsOnMe(ask, device?.id ?? null, Date.now())).length;
  const arrived = Object.keys(landed).length;
  useEffect(() => {
    if (isOn) void updateWidgets({ needsYou, arrived });
  }, [isOn, needsYou, arrived]);

  useEffect(() => {
    if (isOn) followAsks(sent);
  }, [isOn, sent]);
}

/** Outlives the page: what was begun on the lock screen must end there. */
function followAsks(sent: readonly TeammateAsk[]): void {
  const shown = readShown();
  const before = JSON.stringify(shown);
  for (const ask of sent) {
    const phase = livePhaseOf(ask);
    const ownerId = ask.targets.length === 1 ? ask.targets[0]!.ownerId : null;
    const isNew = !ask.outbox && !ask.origin && Date.now() - time(ask.createdAt) < NEW_MS;
    if (shown[ask.id] === phase || (!shown[ask.id] && !(isNew && phase === 'looking'))) continue;
    if (shown[ask.id]) void updateLive(ask.id, phase, ownerId);
    else void startLive(ask.id, ownerId);
    shown[ask.id] = phase;
    if (phase === 'here' || phase === 'ended') delete shown[ask.id];
  }
  if (JSON.stringify(shown) !== before) localStorage.setItem(LIVE_ASKS_KEY, JSON.stringify(shown));
}

export function livePhaseOf({ targets, status }: Pick<TeammateAsk, 'targets' | 'status'>): AskPhase {
  const has = (wanted: string): boolean => targets.some((target) => target.status === wanted);
  if (has('sent')) return 'here';
  if (has('arriving')) return 'sending';
  return status === 'OPEN' && has('waiting') ? 'looking' : 'ended';
}

function readShown(): Record<string, AskPhase> {
  try {
    return Object(JSON.parse(localStorage.getItem(LIVE_ASKS_KEY) ?? '{}'));
  } catch {
    return {};
  }
}
