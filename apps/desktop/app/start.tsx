// Starts the application in a window. This file only joins the areas together: each of them says for itself what it
// does.
import { type ReactNode, StrictMode } from 'react';
import { isDemoHost } from '#shared/shell/local-hosts.ts';
import './core/kit/look.css';
import './core/kit/forced-colours.css';
import { type OuterScreen, outerScreenOf, SHOWN_EVERYWHERE } from './accounts/outer-addresses.ts';
import { loadBranding } from './core/account/branding.ts';
import { arrivalAddress } from './core/address/arrival-address.ts';
import { migrateLegacyFragmentToQuery } from './core/address/legacy-address.ts';
import { followDeviceAi } from './core/ai/ai-routing.ts';
import { captureAddDevice } from './core/asks/add-device-stash.ts';
import { captureConnectLink } from './core/asks/connect-link.ts';
import { captureMainAppInvite } from './core/asks/invite-stash.ts';
import { armDesktopAppLinks } from './core/boot/app-links.ts';
import { installComposedKeys } from './core/boot/composed-keys.ts';
import { AppErrorBoundary } from './core/boot/crash.tsx';
import { installDeployResilience, loadAhead } from './core/boot/deploy-resilience.ts';
import { registerNotificationsWorker } from './core/boot/notifications-worker.ts';
import { armPrivateTheme } from './core/boot/private-theme.ts';
import { openSessionGate } from './core/boot/session-gate.tsx';
import { needsNewerShell, ShellUpdate } from './core/boot/shell-update.tsx';
import { installTranslateSafeDom } from './core/boot/translate-safe-dom.ts';
import { installBrowserBridge } from './core/host/browser-bridge.ts';
import { openFileChannel } from './core/host/file-channel.ts';
import { isLocalContext, shellCapabilities } from './core/host/host.ts';
import { createRoot, type Root } from './core/host/react-root.ts';
import { installTouchProbe } from './core/host/touch-diagnostics.ts';
import { installConsoleCapture } from './core/log/console-capture.ts';
import { installOverlayScreens } from './core/overlays/known-screens.ts';
import { watchPrivateReadOnly } from './core/private-mode/read-only.ts';
import { mayBeSignedIn } from './core/session/auth-token.ts';
import { hasLanded } from './core/sign-in/landed.ts';
import { I18nProvider } from './core/words/provider.tsx';
import { detectLocale, localeAtHand } from './core/words/translate.ts';
import { keepDoorLink } from './create/doors/door-link-kept.ts';
import { loadDrafts } from './drive/files/drafts/page-draft.ts';
import { dropPageAhead } from './editor/frame/page-ahead.ts';
import { PrivateDoors } from './generation/private-setup/private-doors.tsx';
import { loadOverlayList, OVERLAYS } from './overlays.ts';
import { SCREENS } from './screens.ts';
import { App } from './shell/app.tsx';
import { followChatFeature, recallChatFeature } from './shell/chat/follow-feature.ts';
import { comingPageStands, pageStands } from './shell/open-page/page-stands.ts';
import { beginPageWork, providePageWork } from './shell/open-page/page-work.ts';
import { followHandover } from './shell/place/addressed-teammate.ts';
import { showFirstPlace } from './shell/place/first-place.ts';
import { installHistory, showWhatComes } from './shell/place/landing.ts';
import { Entrance } from './shell/session/entrance.tsx';
import { mayBecomeGuest } from './shell/session/guests/guest-account.ts';
import { installPeople } from './shell/session/install-people.ts';
import { resumeLastSession, startSession } from './shell/session/start-session.ts';

// These five run before `start` is called, so they are in place whichever way it takes, including
// the demo and the outer screens.
installConsoleCapture();
installDeployResilience();
installTranslateSafeDom();
installBrowserBridge();
installComposedKeys();
// Nothing here may keep this file from ending: whatever is loaded later needs it whole.
void start();

/**
 * Chooses one way to start: the demo, the kit page, an outer screen or the app itself. The early
 * returns come before the React root exists, so nothing is drawn in a window that is on its way to
 * another address.
 */
async function start(): Promise<void> {
  // Nobody is signed in there, and nothing asks for a session.
  if (isDemoHost(location.hostname)) return (await import('./shell/teammate/demo-start.ts')).startDemo();
  // The phone program has put its bridge on the window; nobody else needs the code for it.
  if (window.LXNative) {
    // The bridge has to boot before the question is asked. If the program is leaving for its front
    // door, the rest of the start is skipped.
    const { bootNativeShell, isLeavingForFrontDoor } = await import('./core/phone/boot.ts');
    bootNativeShell();
    if (isLeavingForFrontDoor()) return;
  }
  armPrivateTheme();
  armDesktopAppLinks();
  installTouchProbe();

  // As the public pages name the door of a new document.
  if (location.pathname === '/' && location.search === '?make=doc')
    return location.replace('/app?create=doc-ai');

  const root = createRoot(document.getElementById('root')!);
  const named = outerScreenOf(location.pathname, location.search);
  // In a local context an outer screen counts only if it is in `SHOWN_EVERYWHERE`. Any other name
  // becomes null there and the app starts, while outside such a context the same address opens the
  // outer screen.
  const outer = named && (!isLocalContext() || SHOWN_EVERYWHERE.has(named)) ? named : null;
  // Outside development mode this address gets no special treatment and falls through to the
  // branches below.
  if (import.meta.env.MODE === 'development' && location.pathname === '/__kit') {
    const { KitPage } = await import('./kit-page/kit-page.tsx');
    root.render(<KitPage />);
  } else if (outer) {
    await startOuterScreen(root, outer);
  } else {
    await startApp(root);
  }
}

/**
 * Draws one screen without the session gate, the drafts or the history that `startApp` sets up.
 */
async function startOuterScreen(root: Root, name: OuterScreen): Promise<void> {
  const draw = async () => (await import('./outer-screens.tsx')).drawOuterScreen(name);
  // The screen's code and the words don't depend on each other, so they load side by side. Nothing
  // is shown until both are there, and only the screen is taken from the results.
  const [screen] = await Promise.all([draw(), localeAtHand(detectLocale())]);
  show(root, screen);
  void loadBranding();
  // Told after the screen has been handed to React. Where there is no shell, or one without
  // `build`, the optional chaining skips it.
  shellCapabilities()?.build?.booted();
}

/**
 * The order matters here. The calls before the first `await` run in one go, ahead of the session
 * and of anything drawn. After the drawing come the steps that may wait for drafts, for the first
 * place and for the page.
 */
async function startApp(root: Root): Promise<void> {
  openFileChannel();
  installOverlayScreens(OVERLAYS);
  captureConnectLink();
  captureMainAppInvite();
  captureAddDevice();
  followHandover();
  migrateLegacyFragmentToQuery();
  keepDoorLink();
  recallChatFeature();
  showWhatComes();
  // This is the one `loadAhead` that is awaited: the session below must not be resumed before the
  // landing has been dealt with. Without a landing the module isn't even requested.
  if (hasLanded())
    await loadAhead(async () => (await import('./core/sign-in/oauth-landing.ts')).consumeOAuthLanding());
  resumeLastSession();
  installPeople();
  // The second argument is true when either a sign-in may exist or the person may become a guest.
  const gate = openSessionGate(startSession, mayBeSignedIn() || mayBecomeGuest());
  // The `&&` stands for an `if`: `dropPageAhead` runs when the gate gives notice and its state is
  // anything but `in`.
  gate.subscribe(() => gate.state() !== 'in' && dropPageAhead());
  followChatFeature();
  // Begun here but awaited only after the drawing, so the drafts load while the words are fetched
  // and the app is already on screen.
  const drafts = loadDrafts();
  await localeAtHand(detectLocale());
  // `PrivateDoors` stands beside `Entrance`, not inside it, so it is rendered whatever the gate
  // lets through.
  show(
    root,
    <>
      <Entrance gate={gate}>
        <App screens={SCREENS} />
      </Entrance>
      <PrivateDoors />
    </>,
  );
  followDeviceAi();
  watchPrivateReadOnly();
  void loadBranding();
  // Page work and history are set up only once the drafts are there.
  await drafts;
  // Hands over a function, not the module: the code is imported when that function is called,
  // which `beginPageWork` below is started for.
  providePageWork(async () => (await import('./shell/open-page/install-open-page.ts')).installOpenPage());
  installHistory();
  // Also for whoever stays on the sign-in page.
  void comingPageStands().then(() => {
    // These three start together and nobody waits for them, so a slow one holds back neither the
    // others nor the first place below.
    void loadAhead(loadOverlayList);
    void loadAhead(async () => (await import('./shell/counting/install-counting.ts')).installCounting());
    void loadAhead(async () =>
      (await import('./shell/place/surface-visits.ts')).installSurfaceVisits(arrivalAddress()),
    );
  });
  // Everything from here on waits for the first place, so the shell hears of a finished boot later
  // than it does for an outer screen.
  await showFirstPlace(gate.entered);
  // Over the drive, too, it hears what others do to files.
  void loadAhead(beginPageWork);
  shellCapabilities()?.build?.booted();
  registerNotificationsWorker();
  // `ahead.ts` is requested last, after the page stands, so that it doesn't compete with what the
  // person is waiting for.
  await pageStands();
  void loadAhead(async () => (await import('./ahead.ts')).fetchAhead());
}

/**
 * The outer screens and the app both pass through here and so share the words, the error boundary
 * and the check of the shell. If the shell is too old, `content` is left out and its components
 * never run, though the caller carries on with its own steps.
 */
function show(root: Root, content: ReactNode): void {
  root.render(
    <StrictMode>
      <I18nProvider>
        <AppErrorBoundary>{needsNewerShell() ? <ShellUpdate /> : content}</AppErrorBoundary>
      </I18nProvider>
    </StrictMode>,
  );
}
