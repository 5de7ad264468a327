// Something that another part of the app leaves for the chat: words to begin with, files, links. The chat takes it when
// it comes on screen.
import type { ChatTarget } from '#shared/chat/chat-target.ts';
import { sendWindowEvent } from './window-events.ts';

/** Without detail. */
export const CHAT_PREFILL_EVENT = 'lx:chat-prefill';
/** Brings the chat forward. Without detail. */
export const OPEN_CHAT_EVENT = 'lx:open-chat';

export interface ChatPrefillOptions {
  /** Send the words at once. */
  send?: boolean;
  files?: readonly File[];
  links?: readonly string[];
  /** Where the turn builds. */
  target?: ChatTarget;
  threadId?: string;
  /** Carry on the build of that thread. */
  resumeBuild?: boolean;
  help?: boolean;
  /** Where the chat was entered from. */
  entry?: string;
  video?: { paths?: readonly string[]; folderPath?: string | null; files?: readonly File[] };
}

export interface ChatPrefillRequest {
  /** May be empty. */
  text: string;
  send: boolean;
  files: readonly File[];
  links: readonly string[];
  /** Files and links that the workspace has already. */
  materialIds: readonly string[];
  target?: ChatTarget;
  threadId?: string;
  resumeBuild?: true;
  help?: true;
  entry?: string;
  video?: { paths: readonly string[]; folderPath: string | null; files?: readonly File[] };
}

/** The person who asked for it has gone on to something else by then. */
export const PREFILL_FRESH_MS = 60_000;
const MOST_VIDEO_ITEMS = 20;

let pending: { request: ChatPrefillRequest; at: number } | null = null;
let askedForAt = Number.NEGATIVE_INFINITY;
let given: readonly string[] | null = null;

/** In place of an earlier request. One that holds nothing changes nothing. Never throws. */
export function requestChatPrefill(text: string, at = Date.now(), options: ChatPrefillOptions = {}): void {
  const words = text.trim();
  const { send, files = [], links = [], target, threadId, resumeBuild, help, entry, video } = options;
  if (!words && !target && !threadId && !help && files.length === 0 && !video) return;
  const request: ChatPrefillRequest = {
    text: words,
    send: send === true && words !== '',
    files,
    links,
    materialIds: (send && given) || [],
    ...(target && { target }),
    ...(threadId && { threadId }),
    ...(threadId && resumeBuild && { resumeBuild }),
    ...(help && { help }),
    ...(entry && !target && !threadId && { entry }),
    ...(video && { video: videoOf(video) }),
  };
  if (send) given = null;
  pending = { request, at };
  sendWindowEvent(CHAT_PREFILL_EVENT);
}

/**
 * What `ask` has the chat say takes these materials along, through however many doors it goes. Answers whether it has the chat say
 * anything.
 */
export function askChatWith(materialIds: readonly string[], ask: () => void): boolean {
  given = materialIds;
  ask();
  const isSaid = given === null;
  given = null;
  return isSaid;
}

/** Brings the chat forward; where the app is still starting, as soon as it can. */
export function askForChat(): void {
  askedForAt = Date.now();
  sendWindowEvent(OPEN_CHAT_EVENT);
}

/** Whether somebody has just asked for the chat. Once. */
export function takeAskedForChat(now = Date.now()): boolean {
  const isFresh = now - askedForAt < PREFILL_FRESH_MS;
  askedForAt = Number.NEGATIVE_INFINITY;
  return isFresh;
}

/** Once; null when there is none, or none from just now. */
export function takeChatRequest(now = Date.now()): ChatPrefillRequest | null {
  const taken = pending;
  pending = null;
  return taken && now - taken.at < PREFILL_FRESH_MS ? taken.request : null;
}

function videoOf({ paths = [], folderPath = null, files = [] }: NonNullable<ChatPrefillOptions['video']>) {
  return {
    paths: paths.slice(0, MOST_VIDEO_ITEMS),
    folderPath,
    ...(files.length > 0 && { files: files.slice(0, MOST_VIDEO_ITEMS) }),
  };
}
