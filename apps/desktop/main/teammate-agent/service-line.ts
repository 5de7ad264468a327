// The agent's line to the service: questions as the signed-in person, and the events of their asks.
import { io } from 'socket.io-client';
import { SYNC_NAMESPACE, type TeammateEvent } from '#shared/service/sync-events.ts';
import { type AskTeammate, teammateAsker } from '#shared/teammate/ask-service.ts';
import { Hearers } from '../../platform/hearers.ts';
import type { Off } from '../../platform/host.ts';
import type { CloudReadsOptions } from '../local-view/cloud-reads.ts';
import { type FetchBytes, fetchWith, type ServiceAccess } from './service-access.ts';

export interface ServiceLine {
  /** Where browsers find the service. */
  readonly origin: string;
  /** Fails with `ServiceRefusal`, or without a network as `fetch` does. */
  ask: AskTeammate;
  fetch: FetchBytes;
  /** For a thread that fetches by itself. */
  readonly access: ServiceAccess;
  on(hear: (event: LineEvent) => void): Off;
  readonly connected: boolean;
  /** Events come from now on, and begin with "resync". */
  connect(): void;
  end(): void;
}

export type LineEvent =
  /** Asks and choices may have come meanwhile: everything is to be read again. */
  | { type: 'resync' }
  | { type: 'connection'; connected: boolean }
  | { type: 'ask' | 'update' | 'choice'; data: TeammateEvent };

export class ServiceRefusal extends Error {
  override name = 'ServiceRefusal';
  readonly status: number;
  /** The reason as a word, such as "HeadMoved". */
  readonly code: string;
  readonly data: unknown;

  constructor(status: number, data: unknown) {
    const { error } = Object(data) as { error?: unknown };
    const code = typeof error === 'string' && /^\w{2,60}$/.test(error) ? error : `HTTP_${status}`;
    super(`[teammate-service] ${code} (${status})`);
    this.status = status;
    this.code = code;
    this.data = data;
  }
}

export interface LineOptions {
  service: CloudReadsOptions;
  deviceId: string;
  /** The service doesn't know the person any more. */
  onSignedOut(): void;
  /** The service doesn't know this computer as one of the person's. */
  onUnknownDevice?(): void;
}

const ANSWER_MS = 30_000;

export function openServiceLine({ service, deviceId, onSignedOut, onUnknownDevice }: LineOptions): ServiceLine {
  const hearers = new Hearers<[event: LineEvent]>();
  const ending = new AbortController();

  const access: ServiceAccess = {
    origin: service.origin,
    async headers() {
      const token = await service.credential();
      return { ...service.usageHeaders(), ...(token && { Authorization: `Bearer ${token}` }) };
    },
    onSignedOut,
  };
  const fetchBytes = fetchWith(access);

  async function ask(path: string, init: RequestInit = {}): Promise<Response> {
    ending.signal.throwIfAborted();
    const signal = init.signal ? AbortSignal.any([init.signal, ending.signal]) : ending.signal;
    return fetchBytes(path, { ...init, signal });
  }

  async function api(method: string, path: string, body?: unknown): Promise<unknown> {
    const answer = await ask(path, {
      method,
      signal: AbortSignal.timeout(ANSWER_MS),
      ...(body !== undefined && {
        body: JSON.stringify(body),
        headers: { 'Content-Type': 'application/json' },
      }),
    });
    const data: unknown = await answer.json().catch(() => null);
    if (answer.ok) return data;
    const refusal = new ServiceRefusal(answer.status, data);
    if (refusal.code === 'DeviceUnknown') onUnknownDevice?.();
    throw refusal;
  }

  const socket = io(service.origin + SYNC_NAMESPACE, {
    autoConnect: false,
    transports: ['websocket'],
    reconnectionDelay: 500,
    reconnectionDelayMax: 5000,
    auth: (give) =>
      void api('GET', '/auth/ws-ticket').then(
        (answer) => give({ ...Object(answer), deviceId }),
        () => give({}),
      ),
  });
  // After a refusal and a goodbye from the service, the library itself gives up.
  const again = () => {
    if (!ending.signal.aborted && !socket.active)
      setTimeout(() => ending.signal.aborted || socket.connect(), 5000).unref();
  };
  socket.on('connect_error', again);
  socket.on('connect', () => hearers.tell({ type: 'connection', connected: true }));
  socket.on('disconnect', () => {
    hearers.tell({ type: 'connection', connected: false });
    again();
  });
  let last: { epoch: string; seq: number } | null = null;
  socket.on('teammate:ready', ({ epoch, seq }: TeammateEvent) => {
    const isNext = last?.epoch === epoch && last.seq === seq - 1;
    last = { epoch, seq: seq - 1 };
    if (!isNext) hearers.tell({ type: 'resync' });
  });
  for (const type of ['ask', 'update', 'choice'] as const) {
    socket.on(`teammate:${type}`, (data: TeammateEvent) => {
      const { epoch, seq } = data;
      const isNext = last?.epoch === epoch && last.seq === seq - 1;
      last = { epoch, seq };
      if (!isNext) hearers.tell({ type: 'resync' });
      hearers.tell({ type, data });
    });
  }

  return {
    origin: service.origin,
    ask: teammateAsker(api),
    fetch: ask,
    access,
    on: (hear) => hearers.add(hear),
    get connected() {
      return socket.connected;
    },
    connect: () => void (ending.signal.aborted || socket.connect()),
    end() {
      ending.abort();
      socket.disconnect();
    },
  };
}
