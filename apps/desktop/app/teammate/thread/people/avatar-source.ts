// Where the picture of a person comes from: from their address on the web, or from a host that hands pictures out itself.
import { flyHash } from '#shared/text/content-hash.ts';
import { apiResourceUrl } from '../../../core/service/api-address.ts';

/** Answers a picture's data or blob address, or nothing. A changed picture has another version. */
export type AvatarSource = (userId: string, version: string) => Promise<string | null | undefined>;

export const MAX_ANSWERS = 300;

let source: AvatarSource | null = null;
/** By person and version, in the order in which they came; and those that are being asked for. */
let answers = new Map<string, string>();
let pending = new Map<string, Promise<string | null>>();

/** From now on pictures come from there, until the function that it answers is called. */
export function installAvatarSource(next: AvatarSource): () => void {
  change(next);
  return () => {
    if (source === next) change(null);
  };
}

/** What is known now: an address, null for no picture, or undefined while the source is still to be asked. */
export function avatarSrcNow(
  userId: string | null,
  avatarUrl: string | null,
  origin: string,
): string | null | undefined {
  if (!avatarUrl) return null;
  if (isLocal(avatarUrl)) return avatarUrl;
  if (!userId) return null;
  return source ? answers.get(keyOf(userId, avatarUrl)) : webAvatarPath(avatarUrl, origin);
}

/** Asks the source, once at a time for each picture. */
export function askTeammateAvatar(userId: string, avatarUrl: string): Promise<string | null> {
  const key = keyOf(userId, avatarUrl);
  const asked = pending.get(key);
  if (asked) return asked;
  const [from, waiting] = [source, pending];
  const answer = (async () => {
    try {
      const src = await from?.(userId, avatarVersion(avatarUrl));
      if (!src || !isLocal(src)) return null;
      if (source === from) keep(key, src);
      return src;
    } catch {
      return null;
    } finally {
      waiting.delete(key);
    }
  })();
  waiting.set(key, answer);
  return answer;
}

/** The same for as long as the address is. */
export function avatarVersion(avatarUrl: string): string {
  return flyHash(avatarUrl);
}

function webAvatarPath(avatarUrl: string, origin: string): string | null {
  return URL.canParse(avatarUrl, origin) ? apiResourceUrl(avatarUrl) : null;
}

/** Nobody is shown what another host has handed out. */
function change(next: AvatarSource | null): void {
  source = next;
  answers = new Map();
  pending = new Map();
}

function keep(key: string, src: string): void {
  if (answers.size >= MAX_ANSWERS) answers.delete(answers.keys().next().value!);
  answers.set(key, src);
}

function keyOf(userId: string, avatarUrl: string): string {
  return `${userId}:${avatarVersion(avatarUrl)}`;
}

function isLocal(address: string): boolean {
  return /^(?:data:image\/|blob:)/i.test(address);
}
