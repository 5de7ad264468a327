// In the phone program, nothing of the person's goes to an AI before they have agreed to that. Every request of the
// shell passes here; the ones that an AI answers wait for the person's word.
import { useEffect } from 'react';
import { showConfirmOverlay } from '../kit/notices/notices.ts';
import { beforeSending } from '../service/api-client.ts';
import { translateStandalone } from '../words/translate.ts';
import { aiSharingAllowed, setAiSharing, useAiConsent } from './ai-sharing.ts';

/** "action": the person has asked for something and can be asked back. "background": they have not. */
export type AiRequestKind = 'action' | 'background';

/** Nothing for a request that no AI answers. */
export function aiRequestKind(
  method: string,
  address: string,
  origin: string = pageOrigin(),
): AiRequestKind | undefined {
  if (!['POST', 'PUT', 'PATCH'].includes(method.toUpperCase())) return undefined;
  if (!URL.canParse(address, origin)) return undefined;
  const url = new URL(address, origin);
  if (url.origin !== new URL(origin).origin || NOT_AI.test(url.pathname)) return undefined;
  if (BACKGROUND.test(url.pathname)) return 'background';
  return AI.test(url.pathname) ? 'action' : undefined;
}

/** For the phone's start, once the shell around the page is known. */
export function installAiConsentGuard(): void {
  if (isInstalled || typeof window === 'undefined' || window.LXNative === undefined) return;
  isInstalled = true;
  const send = window.fetch.bind(window);
  window.fetch = async (target, options) => {
    const request = target instanceof Request ? target : undefined;
    const refused = await asked(options?.method ?? request?.method ?? 'GET', request?.url ?? String(target));
    return refused ?? send(target, options);
  };
  beforeSending.ask = asked;
}

/** The refusal, when the person doesn't want it to go. */
async function asked(method: string, address: string): Promise<Response | undefined> {
  const kind = aiRequestKind(method, address);
  if (!kind || (await aiSharingAllowed()) !== false) return undefined;
  return kind === 'background' || !(await askAiConsent()) ? refusal() : undefined;
}

/** An open page asks an AI by itself, past this guard: on the phone it may only once the person has agreed. */
export function usePagesMayAskAi(): boolean {
  const { allowed } = useAiConsent();
  const isPhone = typeof window !== 'undefined' && window.LXNative !== undefined;
  useEffect(() => {
    if (isPhone && allowed === null) void aiSharingAllowed();
  }, [isPhone, allowed]);
  return !isPhone || allowed === true;
}

/** Asks once for all requests that are waiting. A yes is kept. */
export function askAiConsent(): Promise<boolean> {
  asking ??= ask().finally(() => {
    asking = undefined;
  });
  return asking;
}

/** What is about AI but hands nothing to one: settings, counts, stopping. The answer itself must always get through. */
const NOT_AI =
  /^\/api\/v1\/(?:ai\/(?:acknowledgments|routing|config|activity-log|element-edit-event|element-edit\/capture|doc-autocomplete\/(?:preference|outcome)|gen\/(?:job|marker|save|runs)|intake\/cancel)(?:\/|$)|.*\/(?:stop|cancel)$)/;
const BACKGROUND =
  /^\/api\/v1\/(?:ai\/(?:doc-autocomplete|page-intelligence|prompt-suggestions|pre-flight|search-intent|gen\/stage-estimate)|media\/suggest-terms)(?:\/|$)/;
const AI =
  /^\/api\/v1\/(?:ai\/|chat\/(?:send|threads\/[^/]+\/audio)|images\/(?:draw|redraw|refine|spot)|motion\/(?:explainers|redraw|revoice)|audio\/(?:script|make)|slides-video\/|(?:pages|folders|workspaces)\/[^/]+\/responses\/(?:analysis\/runs|assessment\/regrade)|workspaces\/[^/]+\/profile\/generate|workflows\/intent-detect)/;

let isInstalled = false;
let asking: Promise<boolean> | undefined;

async function ask(): Promise<boolean> {
  const isAgreed = await showConfirmOverlay(translateStandalone('aiConsent.body'), {
    title: translateStandalone('aiConsent.title'),
    confirmLabel: translateStandalone('aiConsent.allow'),
    cancelLabel: translateStandalone('aiConsent.notNow'),
    testId: 'ai-consent',
    // Who has just sent something with Enter must not agree with the same key.
    initialFocus: 'cancel',
  });
  if (isAgreed) void setAiSharing(true);
  return isAgreed;
}

/** As the service refuses, so that callers show what they show for a refusal. */
function refusal(): Response {
  const message = 'AI data sharing has not been allowed';
  return Response.json({ statusCode: 403, code: 'AI_SHARING_REQUIRED', message }, { status: 403 });
}

/** A page from a file has no origin of its own. */
function pageOrigin(): string {
  const origin = typeof location === 'undefined' ? 'null' : location.origin;
  return URL.canParse(origin) ? origin : 'http://127.0.0.1';
}
