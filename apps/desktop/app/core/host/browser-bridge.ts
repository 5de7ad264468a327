// The bridge object for windows that have none of their own: a browser, a phone, and the desktop's view of the local
// workspace. It has the desktop's members and answers them over the service's HTTP API.

import type { AIStreamHearer, DesktopBridge, FileAnswer } from '#shared/shell/desktop-bridge.ts';
import { clipboardWrite } from '#shared/shell/dom/clipboard-write.ts';
import { type ApiAnswer, fileCalls } from '#shared/shell/file-calls.ts';
import { createLogger } from '../log/logger.ts';
import { readAiReply } from '../service/ai-reply.ts';
import { apiBase } from '../service/api-address.ts';
import { ApiError, apiCall, credentialHeaders } from '../service/api-client.ts';
import { chooseFiles } from './choose-files.ts';

const PRE_FLIGHT_MS = 5000;

const log = createLogger('bridge');

/** Places the object on the window, unless a bridge script has placed the desktop's own. */
export function installBrowserBridge(): void {
  window.veskarune ??= createBrowserBridge();
}

export function createBrowserBridge(): DesktopBridge {
  const streamHearers = new Set<AIStreamHearer>();
  return {
    invoke: ((channel, ...args) => answerChannel(channel, args, streamHearers)) as DesktopBridge['invoke'],
    onMenuEvent: () => () => {},
    onAIStream(hear) {
      streamHearers.add(hear);
      return () => streamHearers.delete(hear);
    },

    ...fileCalls(askService),
    clipboardWrite,

    openFile,
    browseMedia,
    preFlightVerify,
  };
}

/** A refusal is an answer too, with its status and words. */
async function askService(method: string, path: string, body?: unknown): Promise<ApiAnswer> {
  try {
    return { ok: true, status: 200, data: await apiCall(method, path, body) };
  } catch (error) {
    if (!(error instanceof ApiError)) throw error;
    const more = typeof error.data === 'object' ? error.data : null;
    return { ok: false, status: error.status, data: { ...more, message: error.message } };
  }
}

function answerChannel(channel: string, args: unknown[], hearers: Set<AIStreamHearer>): Promise<unknown> {
  if (channel === 'media:list') return apiCall('POST', '/media/list', args[0]);
  if (channel === 'auth:logout') return apiCall('POST', '/auth/logout');
  if (channel === 'ai:sendMessage') return streamReply(args[0], hearers);
  return Promise.reject(new Error(`Unknown IPC channel: ${channel}`));
}

/** Posts an AI message and tells the hearers of its reply as it arrives, line by line. */
async function streamReply(message: unknown, hearers: Set<AIStreamHearer>): Promise<FileAnswer> {
  const tell = (say: (hear: AIStreamHearer) => void): void => [...hearers].forEach(say);
  const fail = (error: string): FileAnswer => {
    tell((hear) => hear.onError(error));
    return { success: false, error };
  };
  try {
    const onChunk = (text: string) => tell((hear) => hear.onChunk(text));
    if (!(await readAiReply(message, { onChunk })).confirmed) return fail('The reply broke off.');
    tell((hear) => hear.onEnd({ confirmed: true }));
    return { success: true };
  } catch (error) {
    return fail(error instanceof Error ? error.message : String(error));
  }
}

async function openFile(): Promise<{
  success: boolean;
  canceled?: boolean;
  filePath?: string;
  content?: string;
}> {
  const [file] = await chooseFiles({ accept: '.html,.htm' });
  if (!file) return { success: false, canceled: true };
  return { success: true, filePath: file.name, content: await file.text() };
}

async function browseMedia(): Promise<{ success: boolean; canceled?: boolean; filePath?: string }> {
  const [file] = await chooseFiles({ accept: 'image/*,video/*,audio/*' });
  return file ? { success: true, filePath: file.name } : { success: false, canceled: true };
}

/** The best-effort check of a file before it is published; publishing goes on whatever comes of it. */
async function preFlightVerify(path: string): Promise<unknown> {
  if (!path) return null;
  try {
    const response = await fetch(`${apiBase()}/ai/pre-flight`, {
      method: 'POST',
      credentials: 'include',
      signal: AbortSignal.timeout(PRE_FLIGHT_MS),
      headers: { 'Content-Type': 'application/json', ...credentialHeaders() },
      body: JSON.stringify({ filePath: path }),
    });
    if (response.ok) return await response.json();
    if (log.isEnabled('debug')) log.debug('[preFlightVerify] server returned non-OK', response.status);
  } catch (error) {
    if (log.isEnabled('debug'))
      log.debug('[preFlightVerify] failed (best-effort, continuing publish)', String(error));
  }
  return null;
}
