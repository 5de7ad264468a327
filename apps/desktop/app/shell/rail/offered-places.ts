// The places of the drive that have something to show in this window, to this person.

import { chatFeature } from '../../chat/chat-feature.ts';
import type { DriveDest } from '../../core/address/workspace-view.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { hasScreen } from '../../core/overlays/known-screens.ts';
import { session } from '../../core/session/session.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { workspaceRights } from '../../workspaces/rights.ts';
import { teammateFlag } from '../teammate/teammate-flag.ts';

type Place = DriveDest | 'home' | 'teammate';

const ON_THIS_COMPUTER: readonly Place[] = ['home', 'files', 'recent', 'starred', 'data', 'responses'];
const ON_THE_SERVICE: readonly Place[] = [...ON_THIS_COMPUTER, 'shared', 'announcements', 'analytics', 'trash'];
/** What others have sent in forms. */
const ANSWERS: readonly Place[] = ['data', 'responses'];

/**
 * The stores are read with get(), so the answer holds for the moment of the call. A component that
 * draws from it has to subscribe to them itself, or it keeps showing the old places.
 */
export function offeredPlaces(): readonly Place[] {
  const { on, shell } = chatFeature.get();
  // While the chat is on, only a guest outside the shell goes without it. With no user in the
  // session, isGuest is undefined and the chat is offered.
  const hasChat = on && (shell || !session.get().user?.isGuest);
  return hasChat ? ['chat', ...placesOfFiles()] : placesOfFiles();
}

function placesOfFiles(): readonly Place[] {
  const teammate: Place[] = teammateFlag.get().on ? ['teammate'] : [];
  if (isLocalContext()) return [...ON_THIS_COMPUTER, ...teammate];
  const workspace = activeWorkspace.get();
  // Until a workspace is known, the answers stay in. One whose rights lack seeSubmissions loses
  // 'data' and 'responses' together, and keeps 'analytics'.
  const maySeeAnswers = !workspace || workspaceRights(workspace).seeSubmissions;
  const places = ON_THE_SERVICE.filter((place) => maySeeAnswers || !ANSWERS.includes(place));
  return hasScreen('publish') ? [...places, ...teammate, 'published'] : [...places, ...teammate];
}
