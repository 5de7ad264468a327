// Where a person lands whose address names no place.
import type { ChatFeature } from '../../chat/chat-feature.ts';

/** "wait" until it is known whether the person has the chat. */
export function landingPlace(
  chat: ChatFeature,
  { isGuest, driveNav }: { isGuest: boolean; driveNav: boolean },
): 'wait' | 'chat' | 'mainpage' {
  if (!chat.known || (isGuest && !chat.shellKnown)) return 'wait';
  return chat.on && (chat.shell || !isGuest) && driveNav ? 'chat' : 'mainpage';
}
