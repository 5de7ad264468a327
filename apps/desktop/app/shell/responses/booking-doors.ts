// Bookings and datasets: choosing where a booking widget keeps its bookings, setting that up, and the list of datasets.
// Each screen is opened with what it calls when the person has decided.
import { isInside, parentOf } from '#shared/files/drive-path.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { createLogger } from '../../core/log/logger.ts';
import { namedOverlay } from '../../core/overlays/named-overlay.ts';
import { errText } from '../../core/service/network-error.ts';
import { activeWorkspace, type WorkspaceRole } from '../../core/workspace/active-workspace.ts';
import { filePathOfPage } from '../../drive/files/path-by-now.ts';
import { type PageOpening, thisOpening } from '../../editor/frame/page-opening.ts';
import { accessibleFolders } from '../files/tree/accessible-folders.ts';
import { openFile } from '../open-page/open-file.ts';
import { handleOpenFilePath, wishToOpen } from '../open-page/open-file-path.ts';
import { putInto } from '../open-page/put-into.ts';
import { openWorkspaceResponses } from './responses-view.ts';

export interface BookingDataset {
  id?: string | null;
  publicId?: string | null;
}

export interface BookingPickerRequest {
  workspaceId: string;
  /** Where a new dataset goes unless the person chooses another folder; empty when there is none. */
  defaultFolderId: string;
  createdFromFilePath: string | null;
  createdFromPageId: null;
  onPickExisting(dataset: BookingDataset): void;
  onCreated(dataset: BookingDataset): void;
}

export interface BookingWish {
  /** "insert": a widget goes into the open page afterwards. */
  intent: 'insert' | 'manage';
  dataset?: BookingDataset;
  initialUiGroup?: string;
  /** Where the widget goes: the page that is open now, unless told otherwise. */
  page?: PageOpening;
  /** The person has said that all is set. */
  whenDone?(): void;
}

export interface BookingDashboardRequest {
  intent: BookingWish['intent'];
  workspaceId: string;
  workspaceSlug: string;
  workspaceRole: WorkspaceRole;
  datasetId: string | null;
  initialUiGroup: string | null;
  onClose(isDone?: boolean): void;
}

export const bookingDatasetPicker = namedOverlay<BookingPickerRequest>('bookingDatasetPicker');
export const bookingDashboard = namedOverlay<BookingDashboardRequest>('bookingDashboard');
export const datasetOverlay = namedOverlay<{ onOpenPage(pageId: string): Promise<void> }>('datasets');

const log = createLogger('booking');

export function openBookingDatasetPicker(): void {
  const workspace = activeWorkspace.get();
  if (!workspace) return;
  const page = openFile.get()?.filePath ?? null;
  const opening = thisOpening();
  bookingDatasetPicker.open({
    workspaceId: workspace.id,
    defaultFolderId: nearestFolderId(workspace.id, page),
    createdFromFilePath: page,
    createdFromPageId: null,
    onPickExisting({ publicId }) {
      bookingDatasetPicker.close();
      if (publicId) insertWidget(opening, workspace.slug, publicId);
    },
    onCreated(dataset) {
      bookingDatasetPicker.close();
      openBookingDashboard({ intent: 'insert', dataset, page: opening });
    },
  });
}

export function openBookingDashboard({
  intent,
  dataset,
  initialUiGroup,
  page = thisOpening(),
  whenDone,
}: BookingWish): void {
  const workspace = activeWorkspace.get();
  if (!workspace) return;
  const datasetId = dataset?.id ?? null;
  log.info('[booking-config] dashboard mounting', { intent, datasetId, workspace: workspace.id.slice(0, 8) });
  bookingDashboard.open({
    intent,
    workspaceId: workspace.id,
    workspaceSlug: workspace.slug,
    workspaceRole: workspace.role,
    datasetId,
    initialUiGroup: initialUiGroup ?? null,
    onClose(isDone) {
      bookingDashboard.close();
      if (isDone) whenDone?.();
      if (intent === 'insert') insertWidget(page, workspace.slug, dataset?.publicId);
      else page.send('toolbar:action', { command: 'rehydrateBookingWidgets', value: '' });
    },
  });
}

/** On this computer, the pages that have collected something stand for them. */
export function openDatasets(): void {
  if (isLocalContext()) openWorkspaceResponses();
  else datasetOverlay.open({ onOpenPage });
}

async function onOpenPage(pageId: string): Promise<void> {
  datasetOverlay.close();
  const isWanted = wishToOpen();
  try {
    const path = await filePathOfPage(pageId);
    if (path && isWanted()) await handleOpenFilePath(path, { forceEditMode: true });
  } catch (error) {
    log.warn('[DatasetOverlay] open failed', errText(error, 'no reason given').slice(0, 120));
  }
}

function insertWidget(page: PageOpening, slug: string, publicId?: string | null): void {
  putInto(page, 'insertBookingWidget', publicId ? `${slug}|${publicId}` : slug);
}

/** The deepest folder that holds the page, else the workspace's first. */
function nearestFolderId(workspaceId: string, page: string | null): string {
  const folders = accessibleFolders().flat.filter(({ workspace }) => workspace?.id === workspaceId);
  const around = folders.filter(({ path }) => page && isInside(parentOf(page), path));
  return (around.sort((a, b) => b.path.length - a.path.length)[0] ?? folders[0])?.id ?? '';
}
