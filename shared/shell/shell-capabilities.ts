// What a window of the desktop program may do beyond a browser tab. `window.lxShellClaim()` hands it out once in each
// page load, to whoever calls first, and answers null afterwards.

import type { AiDeviceBridge } from '../device-ai/device-bridge.ts';
import type { SentIdentity } from './local-identity.ts';
import type { PrivateShareBridge, PrivateSharing } from './private-share.ts';

/** What this desktop program offers, and the oldest one that the app of the same source tree works with. */
export const ShellContract = {
  /** Raised whenever a capability is added. */
  version: 1,
  /** Raised when the app starts to rely on a newer one. */
  webNeeds: 1,
} as const;

export interface ShellCapabilities {
  aiDevice: AiDeviceBridge;
  localWorkspace: LocalWorkspaceBridge;
  /** The main window only: sign-in through the system browser. */
  auth?: {
    webSession(args: WebSessionRequest): Promise<{ callbackUrl: string }>;
    cancel(): Promise<boolean>;
  };
  /** The local view only. */
  build?: { booted(): void };
  platform: { version: number; capabilities: string[]; os?: string };
}

export type ShellClaim = () => ShellCapabilities | null;

export interface WebSessionRequest {
  url: string;
  returnUrl: string;
}

/** The way between the cloud and the workspace on this computer. */
export interface LocalWorkspaceBridge {
  /** True in the view of the local workspace, false in the main window. */
  isLocalContext: boolean;
  status(): Promise<LocalWorkspaceStatus>;
  /** At the private copy of this share, if one is named. */
  enter(shareId?: string): Promise<EnterAnswer>;
  /** Back to the cloud, to this workspace if one is named. */
  exit(workspaceId: string | null): Promise<boolean>;
  bind(identity: SentIdentity): Promise<boolean>;
  /** Lets the person pick files and folders to copy into a folder of the workspace. */
  import(folderKey: string): Promise<{ imported: string[] }>;
  /** Tells the other view which language the person chose. */
  profile(profile: { locale: string }): Promise<boolean>;
  onProfile(hear: (profile: { locale: string }) => void): () => void;
  /** The main window hears that the local workspace was left, and for which workspace. */
  onExited(hear: (workspaceId: string | null) => void): () => void;
  /** The local view hears of a page that the program was given while it runs, by its address in the app. */
  onOpened(hear: (path: string) => void): () => void;
  /** The local view hears on each entry whether it may only read, and why. */
  onAccess(hear: (readOnly: ReadOnlyReason | null) => void): () => void;
  /** Copies a page to a workspace of the service, by that workspace's slug. */
  copyToCloud(request: { key: string; slug: string }): Promise<CloudCopyAnswer>;
  privateShare: PrivateShareBridge;
}

/**
 * `path` is the new page's drive path; `media` says how many files went along, and `leftOut` names those that are too large.
 * Of a copy that failed, nothing stays.
 */
export type CloudCopyAnswer =
  { ok: true; path: string; media: number; leftOut?: readonly string[] } | { ok: false; error: string };

export interface LocalWorkspaceStatus {
  available: boolean;
  entered: boolean;
  platform: string;
  /** The workspace folder on this computer. */
  root: string | null;
  hasIdentity: boolean;
  readOnly: ReadOnlyReason | null;
  sharing: PrivateSharing;
}

export interface ReadOnlyReason {
  reason: string;
}

export interface EnterAnswer {
  entered: boolean;
}
