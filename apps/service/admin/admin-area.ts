// The staff's own side of the service. This file only joins its tables; each of their routes is made by `staff`.
import type { Area, Routes, World } from '../serving/area.ts';
import { accountStaffRoutes } from './accounts/account-routes.ts';
import { folderStaffRoutes } from './accounts/folder-routes.ts';
import { invitationStaffRoutes } from './accounts/invitation-batches.ts';
import { workspaceStaffRoutes } from './accounts/workspace-routes.ts';
import { aiSessionStaffRoutes } from './ai-sessions/session-routes.ts';
import { analyticsStaffRoutes } from './analytics/analytics-routes.ts';
import { commandCenterStaffRoutes } from './command-center/command-center-routes.ts';
import { galleryStaffRoutes } from './gallery/gallery-routes.ts';
import { generationStaffRoutes } from './generation/generation-routes.ts';
import { jobStaffRoutes } from './jobs/job-routes.ts';
import { machineStaffRoutes } from './machines/machine-routes.ts';
import { captureStaffRoutes } from './page-verify/capture.ts';
import { pageVerifyStaffRoutes } from './page-verify/page-verify-routes.ts';
import { nudgeForSamples } from './sample-nudges.ts';
import { switchStaffRoutes } from './switches/switch-routes.ts';
import { templateKitStaffRoutes } from './template-kits/template-kit-routes.ts';
import { ticketStaffRoutes } from './tickets/ticket-routes.ts';

/**
 * Builds the tables of the staff's sections from the same world and merges them into one, together
 * with a way to end the area. The merge goes by route key, and a later table replaces an equal key
 * of an earlier one without a word, so method and path must differ across all the tables. A new
 * section has to be added to this list to be reached.
 */
export async function adminArea(world: World): Promise<Area> {
  const tables: Routes[] = [
    accountStaffRoutes(world),
    aiSessionStaffRoutes(world),
    analyticsStaffRoutes(world),
    captureStaffRoutes(world),
    commandCenterStaffRoutes(world),
    folderStaffRoutes(world),
    galleryStaffRoutes(world),
    generationStaffRoutes(world),
    invitationStaffRoutes(world),
    jobStaffRoutes(world),
    machineStaffRoutes(world),
    pageVerifyStaffRoutes(world),
    switchStaffRoutes(world),
    templateKitStaffRoutes(world),
    workspaceStaffRoutes(world),
    await ticketStaffRoutes(world),
  ];
  // Started after the tables are done. If the ticket routes, the one table that is awaited, fail
  // to load, nothing is left running that would have to be ended.
  const end = nudgeForSamples(world);
  // Merged into a fresh object, so none of the tables is changed. The async wrapper turns the
  // plain stop function into one that returns a promise.
  return { routes: Object.assign({}, ...tables), end: async () => end() };
}
