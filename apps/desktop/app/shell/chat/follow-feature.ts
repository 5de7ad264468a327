// Finds out whether this person has a chat. The service says it, or the models of this computer. The last answer is kept, so
// that a later start doesn't wait for it.
import { type ChatFeature, chatFeature, NO_CHAT } from '../../chat/chat-feature.ts';
import { aiCallOffered } from '../../core/ai/ai-gate.ts';
import { onDeviceRoutes } from '../../core/ai/ai-routing.ts';
import { deviceStorage } from '../../core/host/device-storage.ts';
import { isLocalContext, shellCapabilities } from '../../core/host/host.ts';
import { ask } from '../../core/service/ask.ts';
import { clientFlags } from '../../core/service/platform-flags.ts';

const KEPT = 'lx_chat_feature';
const WAITING: ChatFeature = { ...NO_CHAT, known: false, shellKnown: false };

/** What was known the last time, for the first moment. */
export function recallChatFeature(): void {
  chatFeature.set(keptFeature() ?? WAITING);
}

/** Works as long as the window lives. */
export function followChatFeature(): void {
  if (!isLocalContext()) void askService();
  else if (shellCapabilities()?.aiDevice) {
    onDeviceRoutes(() => become(onThisComputer()));
    void followVideo();
  } else become(NO_CHAT);
}

/** Films are all that this computer builds for the chat alone. */
let hasVideo = false;

function onThisComputer(): ChatFeature {
  const on = aiCallOffered('chat.assistant');
  return { ...NO_CHAT, on, usable: on, builds: on && hasVideo };
}

async function followVideo(): Promise<void> {
  const { askForVideo, videoOffered } = await import('../../chat/video/offered.ts');
  await askForVideo();
  hasVideo = videoOffered.get();
  if (hasVideo) become(onThisComputer());
}

/** Without an answer the last one holds; without any there is no chat. */
async function askService(): Promise<void> {
  const given = { credentials: 'include', timeoutMs: 6000, noRetry: true, silent: true } as const;
  try {
    const [own, open] = await Promise.all([clientFlags(), ask('GET /platform-flags/public', {}, given)]);
    const on = own?.chat === true;
    const builds = on && own?.chatBuilds === true;
    become({ ...NO_CHAT, on, usable: on, builds, shell: open?.chatGuests === true });
  } catch {
    if (!chatFeature.get().known) chatFeature.set(NO_CHAT);
  }
}

function become(feature: ChatFeature): void {
  const before = chatFeature.get();
  const isNews = Object.entries(feature).some(([name, is]) => before[name as keyof ChatFeature] !== is);
  if (!isNews) return;
  chatFeature.set(feature);
  try {
    deviceStorage()?.setItem(KEPT, JSON.stringify(feature));
  } catch {
    // The next start asks again.
  }
}

function keptFeature(): ChatFeature | null {
  try {
    const kept = JSON.parse(deviceStorage()?.getItem(KEPT) ?? 'null');
    return typeof kept?.on === 'boolean' ? { ...NO_CHAT, ...kept } : null;
  } catch {
    return null;
  }
}
