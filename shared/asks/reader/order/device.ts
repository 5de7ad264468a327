// Where a file was made or kept, and how it came: "on my phone", "chụp bằng máy ảnh", "from WhatsApp".

import type { AskToken } from '../../records/ask-token.ts';
import { FILLER, HEDGE, wordSet } from '../ask-words.ts';
import { SIZE_UNITS } from '../attributes/closed.ts';
import {
  CHAT_WORDS,
  DEVICE_AFTER,
  DEVICE_FRAME,
  DEVICE_FRAME_VI,
  DEVICES,
  DEVICES_VI,
  PICTURE_WORDS,
  SENDERS,
  VIA_APPS,
} from './order-words.ts';
import { take, type UsedFlags } from './used-flags.ts';

const OWNERS = wordSet('my the our');
const ROUTES = wordSet('on from via over through');

/** The device that a file is from. */
export function readDevice(tokens: readonly AskToken[], used: UsedFlags): string | null {
  const word = (at: number): string => tokens[at]?.f ?? '';
  for (let at = 0; at < tokens.length; at++) {
    // Vietnamese frames are tried first at each token, since there the frame comes at `at` and the
    // device after it; in English the device is at `at` and the frame is sought backwards.
    const vietnamese = vietnameseDevice(tokens, used, at);
    if (vietnamese) return vietnamese;
    const device = DEVICES.get(word(at));
    if (!device || used[at]) continue;
    let frame = at - 1;
    while (OWNERS.has(word(frame))) frame--;
    if (DEVICE_FRAME.has(word(frame))) {
      // A number of one or two digits belongs to the device: in "on my iphone 12" the taken part
      // runs from "on" through "12".
      const end = /^\d{1,2}$/.test(word(at + 1)) ? at + 2 : at + 1;
      const next = word(end);
      // Another word of three letters or more makes the device part of something else, as in "on
      // phone contracts", so nothing is taken.
      const qualifies =
        /^\p{L}{3,}$/u.test(next) &&
        !used[end] &&
        ![PICTURE_WORDS, FILLER, HEDGE, DEVICE_AFTER].some((words) => words.has(next));
      if (qualifies) continue;
      take(used, frame, end);
      return device;
    }
    // Without a frame, "drone videos" still names the device, but only "drone" is taken and
    // "videos" stays free. Phone and camera need a frame, and a number or size unit before the
    // device rules this out.
    const isMeasure = Object.hasOwn(SIZE_UNITS, word(at - 1)) || /^\d/.test(word(at - 1));
    if (PICTURE_WORDS.has(word(at + 1)) && device !== 'phone' && device !== 'camera' && !isMeasure) {
      take(used, at, at + 1);
      return device;
    }
  }
  return null;
}

/** The app through which a file came, or "sent" for what somebody sent. */
export function readVia(tokens: readonly AskToken[], used: UsedFlags): string | null {
  const word = (at: number): string => tokens[at]?.f ?? '';
  let via: string | null = null;
  // Starts at 1 because a route word must come before the app. Where several apps match, the last
  // one is kept.
  for (let at = 1; at < tokens.length; at++) {
    if (used[at] || !VIA_APPS.has(word(at)) || !ROUTES.has(word(at - 1)) || CHAT_WORDS.has(word(at + 1)))
      continue;
    via = word(at);
    take(used, at - 1, at + 1);
  }
  let isSent = false;
  for (let at = 0; at < tokens.length; at++) {
    if (used[at] || (word(at) !== 'sent' && word(at) !== 'send')) continue;
    // "Sent me" is two tokens and "sent to me" three; 0 means that nobody sent it to the one who
    // asks.
    const length = word(at + 1) === 'me' ? 2 : word(at + 1) === 'to' && word(at + 2) === 'me' ? 3 : 0;
    if (length === 0) continue;
    let from = at;
    while (SENDERS.has(word(from - 1))) from--;
    take(used, from, at + length);
    isSent = true;
  }
  // An app outranks "sent", though the words of both have been taken by now.
  return via ?? (isSent ? 'sent' : null);
}

function vietnameseDevice(tokens: readonly AskToken[], used: UsedFlags, at: number): string | undefined {
  const word = (index: number): string => tokens[index]?.f ?? '';
  const frame = word(at);
  if (used[at] || !DEVICE_FRAME_VI.has(frame)) return undefined;
  if (frame === 'quay' && word(at + 1) !== 'bang') return undefined;
  // Folding drops the marks that tell "bằng" from other words, so the raw form decides.
  if (frame === 'bang' && tokens[at]!.raw.normalize('NFC').toLowerCase() !== 'bằng') return undefined;
  let next = at + 1;
  if (word(next) === 'bang') next++;
  if (word(next) === 'cai') next++;
  // Two words are tried before one: in "chụp bằng máy ảnh", `next` moves past "bang" to 2, "may
  // anh" gives camera, and tokens 0 to 3 are taken.
  const phrase = DEVICES_VI.get(`${word(next)} ${word(next + 1)}`);
  const device = phrase ?? DEVICES.get(word(next)) ?? DEVICES_VI.get(word(next));
  if (device) take(used, at, next + (phrase ? 2 : 1));
  return device;
}
