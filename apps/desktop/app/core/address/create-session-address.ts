// The create flow in the address: `step` tells where the flow stands, `cs` which create session it is.
import { addressQuery, editQuery, leaveOverPlace, pushOverPlace, queryText } from './address-bar.ts';

export const CREATE_FLOW_STEPS = ['workspace-confirmation', 'ai-intake', 'planning'] as const;
export type CreateFlowStep = (typeof CREATE_FLOW_STEPS)[number];

export function readCreateFlowStep(): CreateFlowStep | null {
  const step = addressQuery().get('step');
  return CREATE_FLOW_STEPS.find((known) => known === step) ?? null;
}

export function readCreateSessionId(): string | null {
  const id = addressQuery().get('cs');
  return id && isCreateSessionId(id) ? id : null;
}

export function isCreateSessionId(id: string): boolean {
  return /^[A-Za-z0-9]{1,12}$/.test(id);
}

/** Writes the flow's step, and the session id when one is given; an id in the address is never taken away. */
export function writeCreateFlowStep(step: CreateFlowStep | null, sessionId?: string): void {
  editQuery((params) => {
    const sameStep = (params.get('step') ?? null) === step;
    if (sameStep && (!sessionId || params.get('cs') === sessionId)) return false;
    if (step) params.set('step', step);
    else params.delete('step');
    if (sessionId) params.set('cs', sessionId);
    return true;
  });
}

/** Writes the step as an entry of its own: Back leads to where the person has asked. */
export function pushCreateFlowStep(step: CreateFlowStep, sessionId: string): void {
  const params = addressQuery();
  params.set('step', step);
  params.set('cs', sessionId);
  pushOverPlace(location.pathname + queryText(params) + location.hash);
}

/** The flow has gone on, or ended. The step's entry, if it had one, is passed on the way back. */
export function leaveCreateFlowStep(): void {
  const hadStep = readCreateFlowStep() !== null;
  writeCreateFlowStep(null);
  if (hadStep) leaveOverPlace(location.pathname + location.search + location.hash);
}

export function stampCreateSessionIdOnUrl(id: string): void {
  editQuery((params) => {
    if (!id || params.get('cs') === id) return false;
    params.set('cs', id);
    return true;
  });
}

export function stripCreateSessionIdFromUrl(): void {
  editQuery((params) => {
    const there = params.has('cs');
    params.delete('cs');
    return there;
  });
}

/** A short random id. Pages that are not served securely have no random UUIDs. */
export function mintCreateSessionId(): string {
  const random = globalThis.crypto;
  if (typeof random?.randomUUID === 'function') return random.randomUUID().replaceAll('-', '').slice(0, 8);
  if (typeof random?.getRandomValues === 'function') {
    return [...random.getRandomValues(new Uint8Array(4))]
      .map((byte) => byte.toString(16).padStart(2, '0'))
      .join('');
  }
  return Math.abs(Date.now() ^ Math.floor(Math.random() * 4294967295)).toString(36);
}
