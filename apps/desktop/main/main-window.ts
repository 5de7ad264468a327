// Joins what the main window needs: the hosted service behind its app, and the files, accounts and folders of this
// computer that the app may work with. Without a service there is no main window.
import type { AppWindow, Contents, DesktopHost } from '../platform/host.ts';
import { type CloudAiNeeds, installCloudAi } from './cloud-ai/install-cloud-ai.ts';
import { installFolderSync } from './folder-sync/sync-channels.ts';
import type { CloudReadsOptions } from './local-view/cloud-reads.ts';
import { followPort, MAIN_WINDOW_MARKER } from './local-view/storage-move.ts';
import { createEditorFramePolicy } from './network/frame-policy.ts';
import { serveMainWindow } from './network/main-window-hosts.ts';
import { createServiceForwarder, shutOffAnswers } from './network/service-forwarder.ts';
import { BLANK_PAGE, BLANK_PATH } from './served-pages/local-session.ts';
import { installComputerFiles } from './shell/computer-files.ts';
import { installDialogs } from './shell/dialogs.ts';
import { installDownloads } from './shell/downloads.ts';
import { installOpenOutside } from './shell/open-outside.ts';
import { installOutsideAccount } from './shell/outside-account.ts';
import { PickedFolders } from './shell/picked-folders.ts';
import { installProjectFolder } from './shell/project-folder.ts';
import { registerApiSessionAuth } from './sign-in/api-session.ts';
import { registerDesktopSignIn } from './sign-in/browser-sign-in.ts';
import { installOpenedAddresses, returnBase } from './sign-in/opened-addresses.ts';
import { desktopUsageHeaders } from './sign-in/usage-header.ts';
import type { InstalledAgent } from './teammate-agent/install-agent.ts';

export interface MainWindow {
  /** At this address of the app, if one is given. */
  open(path?: string): Promise<void>;
  /**
   * Null before the first `open` and again once the window is gone.
   */
  window(): AppWindow | null;
  /** How the local workspace asks the service. */
  service: CloudReadsOptions;
}

export interface MainWindowOptions {
  port: number;
  serviceOrigin: string;
  getBoundOwner: () => { accountId: string; workspaceId: string | null } | null;
  privateAiFor: CloudAiNeeds['privateAiFor'];
  /** Called with the contents of each new main window. */
  viewOpened?: (contents: Contents) => void;
  /** Shows a page of this computer, by its path. */
  openPage: (path: string) => void;
  teammate?: InstalledAgent;
}

/**
 * Wires everything once and opens nothing; `open` can be called again after a window has gone. The
 * parts get functions instead of a window, because they are installed before there is one and must
 * find whichever is current.
 */
export function installMainWindow(host: DesktopHost, options: MainWindowOptions): MainWindow {
  const { port, serviceOrigin, getBoundOwner, privateAiFor } = options;
  let window: AppWindow | null = null;
  // Set by the first `open` and awaited by the later ones, so `followPort` is started once for
  // each installation.
  let ready: Promise<void> | undefined;
  const mainWindow = () => window;
  const session = registerApiSessionAuth(host, () => window?.contents ?? null);
  const service = createServiceForwarder({
    serviceOrigin,
    credential: session.credentialSource,
    isCloudWindowShown: () => window?.isShown() ?? false,
  });
  // The origin is settled here, so whatever compares or builds addresses of the app has to come
  // after this call.
  const { origin, capabilities } = serveMainWindow(host, {
    port,
    service,
    serviceOrigin,
    credential: session.credentialSource,
    teammate: options.teammate,
  });
  const origins = { serviceOrigin, appOrigin: origin };
  shutOffAnswers(host, origin);

  installOpenedAddresses(host, {
    mainWindow,
    signIn: registerDesktopSignIn(host, { mainWindow, ...origins, returnBase: returnBase(port) }),
    openPage: options.openPage,
  });
  // One instance for the dialogs, the project folder and folder sync. With an instance each, they
  // would have no picks in common.
  const picked = new PickedFolders();
  installDialogs(host, mainWindow, picked);
  installProjectFolder(host, picked);
  installOpenOutside(host);
  const followDownloads = installDownloads(host);
  installOutsideAccount(host, { mainWindow, ...origins });
  installCloudAi(host, { mainWindow, serviceOrigin, privateAiFor });
  // Has to come before `installComputerFiles`, which takes `tiedFolders` from it.
  const { tiedFolders } = installFolderSync(host, {
    mainWindow,
    serviceOrigin,
    usageHeaders: desktopUsageHeaders,
    getBoundOwner,
    picked,
  });
  installComputerFiles(host, { tiedFolders });

  return {
    window: mainWindow,
    service: { origin: serviceOrigin, credential: session.credentialSource, usageHeaders: desktopUsageHeaders },
    async open(path = '/app/') {
      ready ??= followPort(
        host,
        origin,
        { path: BLANK_PATH, page: BLANK_PAGE },
        { marker: MAIN_WINDOW_MARKER, onlyDrafts: true },
      );
      // Waits before the window is opened, so that its page doesn't load while `followPort` is
      // still at work on the same origin.
      await ready;
      window = await host.openWindow({ url: origin + path, partition: 'cloud', title: 'Lumivex' });
      const { contents } = window;
      options.viewOpened?.(contents);
      createEditorFramePolicy(host, origin)(contents);
      // The slash ends the origin: without it, an origin with port 1 would also match an address
      // with port 12.
      contents.keepFromLeaving((url) => url.startsWith(`${origin}/`));
      // An address outside the app goes to the browser instead. A failure there is dropped, as
      // nothing waits for the result.
      contents.on('leaving', ({ url }) => void host.openInBrowser(url).catch(() => {}));
      // Capabilities are cleared only when the credential is gone, not when one replaces another;
      // the teammate hears of both.
      session.onChange(contents, () => {
        if (session.credentialSource() === null) capabilities.clear();
        void options.teammate?.credentialChanged();
      });
      followDownloads(contents);
      // From here `window()` answers null, and `isCloudWindowShown` false, until `open` is called
      // again.
      contents.on('gone', () => (window = null));
    },
  };
}
