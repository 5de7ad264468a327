// Keeps the browser's question whether to install the app, so that it can be asked at the right moment. The browser offers it
// once, soon after the page has opened.
import { createStore } from '../../../core/store.ts';
import { browserOf, type InstallPath, installPath, osOf } from './install-path.ts';

export type InstallAnswer = 'accepted' | 'dismissed' | 'unavailable';

interface InstallPrompt extends Event {
  prompt(): Promise<unknown>;
  userChoice: Promise<{ outcome: 'accepted' | 'dismissed' }>;
}

interface Kept {
  isWatching: boolean;
  prompt: InstallPrompt | null;
  /** In this page's life. */
  isInstalled: boolean;
}

type View = Pick<Window, 'addEventListener' | 'matchMedia' | 'navigator'>;

const kept = createStore<Kept>({ isWatching: false, prompt: null, isInstalled: false });
const change = (news: Partial<Kept>) => kept.update((before) => ({ ...before, ...news }));

/** Hears of whatever changes `installState`. */
export const onInstallNews = kept.subscribe;

/** To be called before the page has loaded. */
export function startInstallWatch(view: Partial<View> = window): void {
  if (kept.get().isWatching || !view.addEventListener) return;
  change({ isWatching: true });
  view.addEventListener('beforeinstallprompt', (event) => {
    event.preventDefault();
    change({ prompt: event as InstallPrompt });
  });
  view.addEventListener('appinstalled', () => change({ isInstalled: true, prompt: null }));
}

/** The same question is asked only once. */
export async function promptInstall(): Promise<InstallAnswer> {
  const { prompt } = kept.get();
  if (!prompt) return 'unavailable';
  change({ prompt: null });
  try {
    await prompt.prompt();
    const { outcome } = await prompt.userChoice;
    if (outcome === 'accepted') change({ isInstalled: true });
    return outcome;
  } catch {
    return 'unavailable';
  }
}

export function installState(view: Partial<View> = window) {
  const { prompt, isInstalled } = kept.get();
  return { standalone: isStandalone(view), installed: isInstalled, promptReady: prompt !== null };
}

/** The way in this browser. */
export function installPathHere(): InstallPath {
  // Tests of plain functions have no window.
  if (typeof window === 'undefined') return { kind: 'none' };
  const { standalone, installed, promptReady } = installState();
  const { userAgent, platform, userAgentData } = navigator as Navigator & {
    userAgentData?: { brands?: { brand: string }[] };
  };
  return installPath({
    standalone: standalone || installed,
    promptReady,
    browser: browserOf(userAgent, userAgentData?.brands),
    os: osOf(userAgent, platform),
  });
}

function isStandalone({ matchMedia, navigator }: Partial<View>): boolean {
  try {
    // Phones by Apple say it in their own way.
    const isOnHomeScreen = (navigator as { standalone?: boolean } | undefined)?.standalone === true;
    return isOnHomeScreen || matchMedia?.('(display-mode: standalone)').matches === true;
  } catch {
    return false;
  }
}
