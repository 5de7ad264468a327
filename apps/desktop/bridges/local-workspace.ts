// The workspace on this computer as a window reaches it: its own channels, and those of private sharing.

import type { LocalWorkspaceBridge } from '#shared/shell/shell-capabilities.ts';
import type { WindowIpc } from '#shared/shell/window-ipc.ts';

/**
 * The `invoke` members send one request and hand back what it gives. The `on…` members register a
 * listener through `ipc.on` and return its result, so no state is kept here. `isLocalContext` goes
 * through as the caller gave it; local-view.ts passes true.
 */
export function createLocalWorkspaceBridge(ipc: WindowIpc, isLocalContext: boolean): LocalWorkspaceBridge {
  return {
    isLocalContext,
    status: () => ipc.invoke('local-ws:status'),
    enter: (shareId) => ipc.invoke('local-ws:enter', shareId),
    exit: (workspaceId) => ipc.invoke('local-ws:exit', workspaceId),
    bind: (identity) => ipc.invoke('local-ws:bind', identity),
    import: (folderKey) => ipc.invoke('local-ws:import', folderKey),
    profile: (profile) => ipc.invoke('local-ws:profile', profile),
    // The channel has the same name as the one `profile` sends on, used in the other direction, so
    // the two lines are easily mistaken for each other.
    onProfile: (hear) => ipc.on('local-ws:profile', hear),
    onExited: (hear) => ipc.on('local-ws:exited', hear),
    onOpened: (hear) => ipc.on('local-ws:opened', hear),
    onAccess: (hear) => ipc.on('local-ws:access', hear),
    copyToCloud: (request) => ipc.invoke('local-ws:copy-to-cloud', request),
    privateShare: {
      prepare: (request) => ipc.invoke('private-share:prepare', request),
      lookup: (request) => ipc.invoke('private-share:lookup', request),
      send: (request) => ipc.invoke('private-share:send', request),
      // This call, `update` and `stop` take a bare key and wrap it: `status('k')` sends `{ key:
      // 'k' }`. The neighbours that take a `request` send it on unchanged.
      status: (key) => ipc.invoke('private-share:status', { key }),
      update: (key) => ipc.invoke('private-share:update', { key }),
      stop: (key) => ipc.invoke('private-share:stop', { key }),
      reply: (request) => ipc.invoke('private-share:reply', request),
      review: (request) => ipc.invoke('private-share:review', request),
      apply: (request) => ipc.invoke('private-share:apply', request),
      landed: () => ipc.invoke('private-share:landed'),
      onChanged: (hear) => ipc.on('private-share:changed', hear),
    },
  };
}
