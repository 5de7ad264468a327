// What the tasks of this computer's own model are given, and how they offer their routes. A file of tasks exports a function
// of `DeviceTaskTools` that answers its `DeviceRoutes`; `task-routes` lists them all.
import type { DeviceCallPath } from '#shared/device-ai/device-request.ts';
import type { PageContext } from '../../local-api/reading/page-context.ts';
import type { DeviceLogger } from '../console-logger.ts';
import type { DeviceRouteHandler } from '../registry.ts';
import type { SessionManaging, SessionPooling } from '../sessions/session-types.ts';

export interface DeviceTaskTools {
  manager: SessionManaging;
  pool: SessionPooling;
  prompts: PromptSet;
  log: DeviceLogger;
  /**
   * Takes a step at the API of the workspace that the window works in, by its path below "/api/v1", and gives the answer's
   * JSON. A refusal is a `DeviceApiError`. Steps of a window of the local workspace never leave this computer.
   */
  post(owner: number, path: string, body: object, signal?: AbortSignal): Promise<unknown>;
  /** Whether the window shows the workspace on this computer. */
  isLocalOwner(owner: number): boolean;
  /** Reads around a page of the workspace on this computer; null for other pages and windows. */
  pageContext(owner: number, pagePath: string): PageContext | null;
  /** Who works on this computer, as far as the main window has said. */
  authorName(): string | null;
  /** Somebody else works here now: what was kept of the person's pages goes. */
  onPersonLeft(forget: () => void): void;
  /** The person types: what is only read ahead makes way. */
  keystroke(): void;
}

/** The texts that tell the model its tasks. */
export interface PromptSet {
  build(name: string, vars?: Readonly<Record<string, unknown>>): string;
  /** The name under which sessions know a system text. */
  variantOf(system: string): string;
  system(variant: string): string;
}

export type DeviceRoutes = { readonly [path in DeviceCallPath]?: DeviceRouteHandler };
export type OffersRoutes = (tools: DeviceTaskTools) => DeviceRoutes;
