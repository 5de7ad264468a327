// The doors that lead from a typed request to the create intake, or to the chat where that builds it.
import { chatFeature } from '../../chat/chat-feature.ts';
import { pushCreateFlowStep } from '../../core/address/create-session-address.ts';
import { inPrivateMode } from '../../core/ai/ai-routing.ts';
import { hasScreen } from '../../core/overlays/known-screens.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { forgetStreamRequest } from '../../create/composer/request-recall.ts';
import { getHeldItems } from '../../create/materials/held.ts';
import { APP_PROMPT_ADDRESS, PROMPT_ADDRESS, parkPendingRequest } from '../../create/onboarding/feed-stash.ts';
import { place } from '../place/place.ts';
import { guardCreate } from '../session/guests/guard-create.ts';
import { materialsAskedAbout, moveHeldInto, sayWithAttached, sendAttached } from './attached-materials.ts';
import { beginAskedRun } from './begin-run.ts';
import { goToChat, isChatRefused, releaseChatRun, targetFor, wordsFor } from './chat-door.ts';
import { isPicture } from './create-panel.ts';
import { ensureCreateSession } from './create-session.ts';
import { noteCreateEntry } from './flow/create-entry.ts';
import { type Intake, setIntake } from './flow/intake.ts';
import { lockRunKindToVideo } from './pending-kind.ts';
import { videoDoorRefuses } from './video-flow.ts';

export interface ComposerOptions {
  kind?: 'video';
  /** What the request is to become, such as "presentation". */
  format?: string;
  /** The chat has asked for it, and shows the intake itself. */
  fromChat?: boolean;
  /** The public feed has sent the person, and whether they want to take bookings is found out there. */
  fromFeed?: boolean;
}

export function composerCreate(prompt: string, options: ComposerOptions = {}): void {
  const folderPath = activeWorkspace.get()?.slug ?? '';
  const isVideo = options.kind === 'video';
  sendAttached();
  const goOnAt = () => waitForLogin(prompt, options);
  if (isVideo && videoDoorRefuses({ kind: 'chat-send', folderPath, text: prompt }, goOnAt)) return;
  const chat = chatFeature.get();
  const isPrivate = inPrivateMode() && !options.fromChat;
  const isVideoOfChat = isVideo && !options.fromChat && chat.usable && chat.builds && folderPath;
  if (!isPrivate && !isVideoOfChat) {
    guardCreate(() => void openIntake(prompt, options), 'composer', goOnAt);
    return;
  }
  if (isPrivate && isChatRefused(() => composerCreate(prompt, options))) return;
  releaseChatRun('composer');
  const target = isVideo ? { folderPath, kind: 'video', mode: 'build' } : targetFor(folderPath, options.format);
  const say = () => {
    goToChat(wordsFor(prompt, options.format), { send: true, target });
    forgetStreamRequest();
  };
  // This computer's own model takes no files.
  if (isPrivate) say();
  else void sayWithAttached(say);
}

/** A guest who logs in to an account that they have is asked nothing twice: the application begins there with their request. */
function waitForLogin(prompt: string, { kind, format, fromFeed }: ComposerOptions): string {
  parkPendingRequest({ prompt, kind: kind ?? format ?? null, materialIds: materialsAskedAbout() });
  return fromFeed ? PROMPT_ADDRESS : APP_PROMPT_ADDRESS;
}

export function beginCreateSession(): void {
  noteCreateEntry();
  ensureCreateSession({ seed: 'door' });
}

async function openIntake(prompt: string, options: ComposerOptions): Promise<void> {
  const { kind, fromChat, format } = options;
  if (mayBeBooking(prompt, options) && (await leadsToBooking(prompt))) return;
  const folderPath = activeWorkspace.get()?.slug ?? '';
  if (kind === 'video' && videoDoorRefuses({ kind: 'chat-send', folderPath, text: prompt })) return;
  if (!fromChat) releaseChatRun('composer');
  beginCreateSession();
  if (kind === 'video') lockRunKindToVideo('composer_chip', { surface: 'composer-chip' });
  const asksWorkspace = intakeAsksWorkspace();
  if (!asksWorkspace && getHeldItems().length) await moveHeldInto(folderPath);
  if (place.get().createOverlayOpen && !fromChat) {
    pushCreateFlowStep('ai-intake', ensureCreateSession({ seed: 'door' }));
  }
  // The chat has said already what it is to become.
  setIntake({ asksWorkspace, prompt, ...(!fromChat && kind !== 'video' && intakeOf(format)) });
  beginAskedRun();
}

function intakeOf(format: string | undefined): Partial<Intake> {
  if (!isPicture(format)) return { visualFormat: format ?? null, contentIntent: null, imageSubtype: null };
  return {
    visualFormat: null,
    contentIntent: 'images',
    imageSubtype: format === 'infographic' ? format : null,
  };
}

/** Whoever is in a workspace builds there. */
export function intakeAsksWorkspace(): boolean {
  return activeWorkspace.get() === null;
}

/** Asking the same again does make a page. */
function mayBeBooking(prompt: string, { kind, format, fromChat, fromFeed }: ComposerOptions): boolean {
  if (kind || format || fromChat || fromFeed) return false;
  return hasScreen('bookingDashboard') && prompt !== ledToBooking;
}

/** Whoever wants to take bookings sets them up in place of a page. */
async function leadsToBooking(prompt: string): Promise<boolean> {
  const { tryStartBookingWorkflow } = await import('../commands/booking-intent.ts');
  const isStarted = await tryStartBookingWorkflow(prompt, 'composer');
  if (isStarted) ledToBooking = prompt;
  return isStarted;
}

let ledToBooking: string | null = null;
