// Which channels each window may use. The bridge script refuses the others in the page, and the main process holds
// every window to the same lists, since a page could write to its line without the bridge.

import { AI_DEVICE_INVOKE_CHANNELS, AI_DEVICE_RECEIVE_CHANNELS } from '../device-ai/device-bridge.ts';
import type { EventChannel, InvokeChannel, SendChannel } from './channels.ts';

/** What `invoke` of the main window's bridge object sends to the main process. */
export const INVOKE_CHANNELS: readonly InvokeChannel[] = [
  'auth:sync-cookie',
  'auth:webSession',
  'auth:webSessionCancel',
  'auth:oauthLogin',
  'shell:openExternal',
  'shell:showDownload',
  'dialog:openFile',
  'dialog:saveFile',
  'dialog:openFolder',
  'dialog:browseMedia',
  'fs:createFile',
  'fs:copyOrMoveFile',
  'fs:detectMediaFolder',
  'fs:listDir',
  'fs:deleteItem',
  'fs:renameItem',
  'fs:moveItem',
  'fs:exists',
  'local:openFolder',
  'local:readFile',
  'local:createFile',
  'local:createFolder',
  'local:copyMedia',
  'local:gitStatus',
  'local:gitCommit',
  'local:gitignorePatterns',
  'local:readForms',
  'local:registerForm',
  'ai:oauthLogin',
  'ai:connectProvider',
  'ai:sendMessage',
  'ai:listProviders',
  'ai:setKeySource',
  'sync:list',
  'sync:add',
  'sync:remove',
  'sync:get',
  'sync:pickLocalFolder',
  'sync:mirrorUp',
  'sync:mirrorDown',
  'sync:resolveConflict',
];

/** What `onMenuEvent` of the main window's bridge object hears. */
export const RECEIVE_CHANNELS: readonly EventChannel[] = [
  'menu:openFile',
  'menu:openFileDialog',
  'menu:save',
  'menu:saveAs',
  'menu:newFile',
  'menu:toggleSource',
  'menu:toggleTerminal',
  'menu:undo',
  'menu:redo',
  'menu:toggleAI',
  'download:completed',
  'sync:local-folder-missing',
  'deep-link',
  'ai-device:frame-navigation',
];

export const AI_STREAM_CHANNELS = [
  'ai:stream-chunk',
  'ai:stream-progress',
  'ai:stream-end',
  'ai:stream-error',
] as const satisfies readonly EventChannel[];

const LOCAL_WORKSPACE_INVOKES: readonly InvokeChannel[] = [
  'local-ws:profile',
  'local-ws:status',
  'local-ws:bind',
  'local-ws:enter',
  'local-ws:exit',
  'local-ws:import',
  'local-ws:copy-to-cloud',
  'private-share:prepare',
  'private-share:lookup',
  'private-share:send',
  'private-share:status',
  'private-share:update',
  'private-share:stop',
  'private-share:reply',
  'private-share:review',
  'private-share:apply',
  'private-share:landed',
  'teammate:call',
];

const LOCAL_WORKSPACE_EVENTS: readonly EventChannel[] = [
  'local-ws:profile',
  'local-ws:exited',
  'local-ws:opened',
  'local-ws:access',
  'private-share:changed',
  'teammate:event',
];

export interface WindowChannels {
  invoke: ReadonlySet<InvokeChannel>;
  send: ReadonlySet<SendChannel>;
  receive: ReadonlySet<EventChannel>;
}

/** Everything that a window of this kind may ask, tell and hear. */
export const WINDOW_CHANNELS: { readonly cloud: WindowChannels; readonly local: WindowChannels } = {
  cloud: {
    invoke: new Set([...INVOKE_CHANNELS, ...AI_DEVICE_INVOKE_CHANNELS, ...LOCAL_WORKSPACE_INVOKES]),
    send: new Set(),
    receive: new Set([
      ...RECEIVE_CHANNELS,
      ...AI_STREAM_CHANNELS,
      ...AI_DEVICE_RECEIVE_CHANNELS,
      ...LOCAL_WORKSPACE_EVENTS,
    ]),
  },
  local: {
    invoke: new Set([...AI_DEVICE_INVOKE_CHANNELS, ...LOCAL_WORKSPACE_INVOKES]),
    send: new Set(['web-build:booted']),
    receive: new Set([...AI_DEVICE_RECEIVE_CHANNELS, ...LOCAL_WORKSPACE_EVENTS]),
  },
};
