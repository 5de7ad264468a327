// Whether anybody has done anything in the open page since it has come. What changes there until then is its own scripts' doing.
import type { HostChannel } from '#shared/frame/frame-channels.ts';
import { frameSince } from './frame-target.ts';

let pressedBesideAt = 0;
let touchedAt = 0;

/** To be called with each press and key in the shell's own window. */
export function notePressBeside(): void {
  pressedBesideAt = performance.now();
}

/** To be called with each message of the page. */
export function noteSaid(message: MessageEvent): void {
  const activation =
    'userActivation' in message ? (message.userActivation as UserActivation | null) : undefined;
  if (activation === undefined || activation?.hasBeenActive) touchedAt = performance.now();
}

/** To be called with each message to the page. */
export function noteSent(channel: HostChannel): void {
  if (DOES.has(channel) && pressedBesideAt > frameSince().at) touchedAt = performance.now();
}

/** By these, the shell does in the page what its person has asked for there. */
const DOES: ReadonlySet<HostChannel> = new Set([
  ...(['toolbar:action', 'toolbar:undo', 'toolbar:redo', 'object-key', 'page:paste'] as const),
  ...(['find:replace', 'find:replaceAll', 'rail:op', 'motion:op', 'deck:theme-apply', 'doc:design'] as const),
  ...(['apply-ai-edit', 'apply-ai-edit-multi', 'apply-ai-range-edit', 'element-create:start'] as const),
  ...(['linked:apply', 'linked:unlink', 'page-intel:replace', 'autoloop:cmd'] as const),
]);

export function isUntouched(): boolean {
  return touchedAt < frameSince().at;
}
