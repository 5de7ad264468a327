/**
 * How Vyr's helpers in the page ask an AI: the service, or this computer's own model where the person works without one. A
 * document of the service in a plain browser has no such model, which is known once the shell has answered.
 */

import type { DeviceAiStatus } from '#shared/device-ai/device-states.ts';
import { resolveRouteTarget, routingManifest } from '#shared/device-ai/routing/manifest.ts';
import { type JsonCalls, routedAiFetch, withJson } from '#shared/device-ai/routing/routed-fetch.ts';
import { deviceRoutingClient } from '#shared/device-ai/routing/routing-client.ts';
import { onHostMessage } from '../core/frame/host-link.ts';
import { whenParsed } from '../core/hygiene/page-watch.ts';
import { provideAiPartner } from '../core/neighbours/ai-partner.ts';
import { connectFrameDevice, type FrameDevice } from './frame-device.ts';

const { promise, resolve } = Promise.withResolvers<JsonCalls>();

/** Settles before the first call can be made. */
export const connection: Promise<JsonCalls> = promise;

/** Null until the shell has told of an AI on this computer. */
let device: FrameDevice | null = null;
let isKnown = false;
let isPrivate = false;
let hasModel = false;
/** The person has agreed that words go to an AI, or needn't be asked. The shell may tell a while after the page can be written in. */
let mayAsk = false;

/** Waits for the connection, unless the request is given up first. */
export async function autocompleteFetch(address: string, options: RequestInit = {}): Promise<Response> {
  const { signal } = options;
  const givenUp = Promise.withResolvers<never>();
  const giveUp = () => givenUp.reject(new DOMException('Request aborted', 'AbortError'));
  if (signal?.aborted) giveUp();
  signal?.addEventListener('abort', giveUp, { once: true });
  try {
    const calls = await Promise.race([givenUp.promise, connection]);
    signal?.throwIfAborted();
    return await calls.fetch(address, options);
  } finally {
    signal?.removeEventListener('abort', giveUp);
  }
}

export function installAiConnection(): void {
  const routing = deviceRoutingClient(routingManifest, () => device, isOnline);
  const calls = withJson(
    routedAiFetch(routing, (target, options) => plainFetch(target, { credentials: 'include', ...options })),
  );
  const takeStatus = ({ installed, error }: DeviceAiStatus) => {
    hasModel = installed && !error;
  };
  const takeMode = (isOn: boolean) => {
    isPrivate = isOn;
  };
  onHostMessage('ai-partner:configure', (setting) => {
    mayAsk = setting.mayAsk !== false;
  });
  const asked = connectFrameDevice({ status: takeStatus, privateMode: takeMode });
  provideAiPartner({
    canAskDiagram,
    async askDiagram(task, about) {
      const { json } = await connection;
      return (await json(`/api/v1/ai/diagram/${task}`, about)) as Record<string, unknown> | null;
    },
  });
  whenParsed(async () => {
    try {
      const [status, mode] = await Promise.all([asked.status(), asked.privateMode.get()]);
      device = asked;
      takeStatus(status);
      takeMode(mode);
    } catch {
      // There is none, and the service answers.
    }
    isKnown = true;
    resolve(calls);
  });
}

/** This computer's own model answers, which does one thing at a time and may still be starting. */
export function asksThisComputer(): boolean {
  return device !== null && hasModel && (isPrivate || !isOnline());
}

/** A model that is still starting counts: whoever asks too early is told nothing and asks again. */
function canAskDiagram(): boolean {
  const flags = { privateMode: isPrivate, online: isOnline(), deviceModelReady: hasModel };
  return isKnown && mayAsk && resolveRouteTarget(routingManifest, 'diagram.next', flags) !== 'unavailable';
}

function isOnline(): boolean {
  return navigator.onLine !== false;
}

/** From before the page's own scripts. */
const plainFetch = globalThis.fetch.bind(globalThis);
