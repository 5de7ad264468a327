// Every channel between the main process and the windows, with what it carries. Both ends take names and types from
// here. Which window may use which channel stands in `window-channels`; each handler checks its sender besides.
//
//   InvokeChannels   a window asks, the main process answers once
//   ServiceChannels  the main window asks, and the bridge script puts the question to the service
//   SendChannels     a window tells, nothing comes back
//   EventChannels    the main process tells a window

import type { FoundPerson } from '../crypto/share/service-routes.ts';
import type {
  DeviceAiStatus,
  DeviceAnswer,
  DeviceRequestOptions,
  PackState,
  PrivateSetupStatus,
} from '../device-ai/device-states.ts';
import type { AIKeySource, ProviderList } from '../device-ai/providers.ts';
import type { MirrorResult } from '../files/folder-sync.ts';
import type { FolderScanNode, LocalFileAnswer, OpenedFolder } from './desktop-bridge.ts';
import type { SentIdentity } from './local-identity.ts';
import type {
  LandedPackage,
  PrivateShareBridge,
  PrivateShareStatus,
  ReviewData,
  ShareAnswer,
  SharePreparation,
} from './private-share.ts';
import type {
  CloudCopyAnswer,
  EnterAnswer,
  LocalWorkspaceStatus,
  ReadOnlyReason,
  WebSessionRequest,
} from './shell-capabilities.ts';

/** `success` with what was asked for; or no success, with words for the person or `canceled`. */
export type Result<T = object> = ({ success: true } & T) | { success: false; error?: string; canceled?: true };

export interface InvokeChannels {
  // Sign-in and the system browser
  'auth:sync-cookie'(credential: string | null): unknown;
  'auth:webSession'(request: WebSessionRequest): { callbackUrl: string };
  'auth:webSessionCancel'(): boolean;
  'auth:oauthLogin'(request: { provider: string; authUrl: string }): OutsideAccountAnswer;
  'shell:openExternal'(url: string): void;
  /** Opens the folder of a file that "download:completed" has told of. */
  'shell:showDownload'(filePath: string): void;

  // Dialogs
  'dialog:openFile'(): Result<{ filePath: string }>;
  'dialog:saveFile'(defaultPath?: string): Result<{ filePath: string }>;
  'dialog:openFolder'(): Result<
    { folderPath: string; tree: FolderScanNode[]; isFile: false } | { filePath: string; isFile: true }
  >;
  'dialog:browseMedia'(): Result<{ filePath: string }>;

  // Files of this computer
  'fs:createFile'(folder: string, name: string): Result<{ filePath: string; content: string }>;
  'fs:copyOrMoveFile'(source: string, destination: string, mode?: string): Result<{ destPath: string }>;
  'fs:detectMediaFolder'(pagePath: string): Result<{ mediaFolder: string; fileCount: number }>;
  'fs:listDir'(folder: string): Result<{ files: { name: string; isDirectory: boolean; path: string }[] }>;
  'fs:deleteItem'(path: string): Result;
  'fs:renameItem'(path: string, newName: string): Result<{ newPath: string }>;
  'fs:moveItem'(source: string, destinationFolder: string): Result<{ newPath: string }>;
  'fs:exists'(path: string): { exists: boolean };

  // A project folder of this computer
  'local:openFolder'(): OpenedFolder;
  'local:readFile'(path: string): LocalFileAnswer;
  'local:createFile'(folder: string, name: string): Result<{ filePath: string; content: string }>;
  'local:createFolder'(parent: string, name: string): Result<{ folderPath: string }>;
  'local:copyMedia'(source: string, destinationFolder: string): Result<{ relativePath: string }>;
  'local:gitStatus'(folder: string): Result<{ branch: string; changes: GitChange[]; hasChanges: boolean }>;
  'local:gitCommit'(folder: string, message: string): Result;
  'local:gitignorePatterns'(folder: string): Result<{ patterns: string[] }>;
  'local:readForms'(folder: string): Result<{ forms: FormRegister }>;
  'local:registerForm'(
    folder: string,
    formId: string,
    fileName: string,
    formName?: string,
  ): Result<{ formId: string }>;

  // The person's own AI providers
  'ai:oauthLogin'(request: { provider: string }): Result<{ note: string }>;
  'ai:connectProvider'(request: { provider: string; apiKey: string }): Result;
  'ai:sendMessage'(request: AiMessageRequest): Result;
  'ai:listProviders'(): ProviderList;
  'ai:setKeySource'(source: AIKeySource): Result;

  // Folders kept in step with the cloud
  'sync:list'(): Result<{ folders: SyncEntry[] }>;
  /** The new tie belongs to whom `before` did; without that, to whoever is signed in. */
  'sync:add'(cloudPath: string, localPath: string, before?: SyncEntry): Result;
  'sync:remove'(cloudPath: string): Result;
  'sync:get'(cloudPath: string): Result<{ sync: SyncEntry | null }>;
  'sync:pickLocalFolder'(): Result<{ localPath: string }>;
  'sync:mirrorUp'(cloudPath: string, token: string | null): SyncRunAnswer;
  'sync:mirrorDown'(cloudPath: string, token: string | null): SyncRunAnswer;
  'sync:resolveConflict'(
    cloudPath: string,
    relativePath: string,
    choice: 'keep-local' | 'keep-cloud',
    token: string | null,
  ): boolean;

  // The workspace on this computer
  'local-ws:profile'(profile: { locale: string }): boolean;
  'local-ws:status'(): LocalWorkspaceStatus;
  'local-ws:bind'(identity: SentIdentity): boolean;
  /** At the private copy of this share, if one is named. */
  'local-ws:enter'(shareId?: string): EnterAnswer;
  'local-ws:exit'(workspaceId: string | null): boolean;
  'local-ws:import'(folderKey: string): { imported: string[] };
  /** Copies a page to a workspace of the service, where it isn't sealed. */
  'local-ws:copy-to-cloud'(request: { key: string; slug: string }): CloudCopyAnswer;

  // AI on this computer
  'ai-device:request'(path: string, body: unknown, options: DeviceRequestOptions): DeviceAnswer;
  'ai-device:abort'(requestId: string): void;
  'ai-device:status'(): DeviceAiStatus;
  'ai-device:install-status'(): PackState;
  'ai-device:install-start'(): PackState;
  'ai-device:install-cancel'(): PackState;
  'ai-device:picture-install-status'(): PackState;
  'ai-device:picture-install-start'(): PackState;
  'ai-device:picture-install-cancel'(): PackState;
  'ai-device:speech-install-status'(): PackState;
  'ai-device:speech-install-start'(): PackState;
  'ai-device:speech-install-cancel'(): PackState;
  'ai-device:setup-status'(): PrivateSetupStatus;
  'ai-device:setup-start'(chosen?: string[]): PrivateSetupStatus;
  'ai-device:setup-retry'(): PrivateSetupStatus;
  'ai-device:setup-cancel'(): PrivateSetupStatus;
  'private-mode:get'(): boolean;
  'private-mode:set'(on: boolean): unknown;
  'private-mode:bind'(accountId: string, workspaceId: string, author: unknown): unknown;

  // Private sharing. A request is a record; `status`, `update` and `stop` carry the item's key in `key`.
  'private-share:prepare'(
    request: Parameters<PrivateShareBridge['prepare']>[0],
  ): SharePreparation | ShareAnswer;
  'private-share:lookup'(request: Parameters<PrivateShareBridge['lookup']>[0]): FoundPerson[];
  'private-share:send'(request: Parameters<PrivateShareBridge['send']>[0]): ShareAnswer;
  'private-share:status'(request: { key: string }): PrivateShareStatus | null;
  'private-share:update'(request: { key: string }): ShareAnswer;
  'private-share:stop'(request: { key: string }): ShareAnswer;
  'private-share:reply'(request: Parameters<PrivateShareBridge['reply']>[0]): ShareAnswer;
  'private-share:review'(request: Parameters<PrivateShareBridge['review']>[0]): ReviewData | null;
  'private-share:landed'(): LandedPackage[];
  'private-share:apply'(request: Parameters<PrivateShareBridge['apply']>[0]): ShareAnswer;

  /** "w3:rules:add" with one argument, or "agent:openOffer" with the list of them: see `teammate-agent`. */
  'teammate:call'(name: string, argument: unknown): unknown;
}

/** Channels of the main window that the service itself answers. An answer without success carries `success` false. */
export interface ServiceChannels {
  'media:upload'(request: unknown): ServiceAnswer;
  'media:list'(request: unknown): ServiceAnswer;
  'platform:homeDir'(): ServiceAnswer;
  'auth:me'(): ServiceAnswer;
  'auth:login'(request: unknown): ServiceAnswer;
  'auth:signup'(request: unknown): ServiceAnswer;
  'auth:dogfood-eligible'(request: unknown): ServiceAnswer;
  'auth:logout'(): ServiceAnswer;
}

export interface SendChannels {
  /** The app of a downloaded web build is on screen. */
  'web-build:booted'(): void;
}

export interface EventChannels {
  /** An address of the program's own that the system opened. */
  'deep-link'(url: string): void;
  'menu:openFile'(): void;
  'menu:openFileDialog'(): void;
  'menu:save'(): void;
  'menu:saveAs'(): void;
  'menu:newFile'(): void;
  'menu:toggleSource'(): void;
  'menu:toggleTerminal'(): void;
  'menu:undo'(): void;
  'menu:redo'(): void;
  'menu:toggleAI'(): void;
  'download:completed'(file: { filePath: string; fileName: string }): void;
  'sync:local-folder-missing'(tie: { cloudPath: string }): void;

  // The reply that "ai:sendMessage" streams to its sender
  'ai:stream-chunk'(text: string): void;
  'ai:stream-progress'(tokens: number | { tokens?: number }): void;
  'ai:stream-end'(): void;
  'ai:stream-error'(message: string): void;

  'local-ws:profile'(profile: { locale: string }): void;
  'local-ws:exited'(workspaceId: string | null): void;
  /** The address in the app of a page that the program was given while it runs. */
  'local-ws:opened'(path: string): void;
  'local-ws:access'(readOnly: ReadOnlyReason | null): void;

  /** A null chunk ends the request's stream. */
  'ai-device:chunk'(requestId: string, chunk: string | null): void;
  'ai-device:status-changed'(status: DeviceAiStatus): void;
  'ai-device:install-changed'(state: PackState): void;
  'ai-device:picture-install-changed'(state: PackState): void;
  'ai-device:speech-install-changed'(state: PackState): void;
  'ai-device:setup-changed'(status: PrivateSetupStatus): void;
  'private-mode:changed'(on: boolean): void;
  /** To the window that holds the frame. */
  'ai-device:frame-navigation'(frame: { frameId: number | string; frameName: string; url: string }): void;

  'private-share:changed'(change: { received: LandedPackage[] }): void;

  'teammate:event'(area: string, event: unknown): void;
}

export type InvokeChannel = keyof InvokeChannels;
export type SendChannel = keyof SendChannels;
export type EventChannel = keyof EventChannels;

export interface ServiceAnswer {
  success?: boolean;
  [field: string]: unknown;
}

/** What the page of an outside account left, such as `connected` or `githubAccount`. */
export interface OutsideAccountAnswer {
  success: boolean;
  error?: string;
  [field: string]: unknown;
}

export interface GitChange {
  /** The letters that git reports, such as "M" or "??". */
  status: string;
  file: string;
}

/** The file "forms.json" of a project folder. */
export interface FormRegister {
  forms: Record<string, { file: string; created: string; name: string }>;
}

export interface AiMessageRequest {
  provider: string;
  messages: unknown[];
  context?: unknown;
  callId?: string;
  authToken?: string;
}

/** A cloud folder and the folder of this computer that it is tied to. */
export interface SyncEntry {
  cloudPath: string;
  localPath: string;
  accountId?: string | null;
  [field: string]: unknown;
}

export interface SyncRunAnswer extends Partial<MirrorResult> {
  success: boolean;
  error?: string;
}
