// The ways to the booking dashboard that begin with a request's words, or with a widget in the page.
import { showConfirmOverlay } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiFetch } from '../../core/service/api-client.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { forgetStreamRequest } from '../../create/composer/request-recall.ts';
import {
  INTENT_ASK_USER_THRESHOLD,
  INTENT_AUTO_START_THRESHOLD,
  type IntentDetection,
  intentDetect,
} from '../../create/intent-detect.ts';
import { dismissComposer } from '../place/create-view.ts';
import { place } from '../place/place.ts';
import { type BookingDataset, bookingDashboard, openBookingDashboard } from '../responses/booking-doors.ts';
import { canAskService } from '../responses/source-page.ts';

const SHOWS_WITHIN_MS = 350;

const log = createLogger('booking');

/** True when the request is about taking bookings, and the dashboard has opened in place of a create run. */
export async function tryStartBookingWorkflow(prompt: string, surface: string): Promise<boolean> {
  const workspaceId = activeWorkspace.get()?.id;
  if (!prompt.trim() || !workspaceId) return false;
  try {
    if (!(await wantsBooking(await intentDetect({ prompt, surface, workspaceId })))) return false;
    openBookingDashboard({ intent: 'manage', whenDone: endRequest });
    return true;
  } catch (error) {
    log.warn('tryStartBookingWorkflow (open overlay) failed', String(error).slice(0, 120));
    return false;
  }
}

/** It isn't asked for again in the composer. */
function endRequest(): void {
  if (place.get().createOverlayOpen) dismissComposer();
  forgetStreamRequest();
}

/** A booking widget asks for its settings. The dashboard opens also when the widget's dataset can't be looked up. */
export async function onOpenBookingConfig({ widgetId }: { widgetId?: string | null }): Promise<void> {
  setTimeout(() => {
    if (!bookingDashboard.get()) log.warn('[booking-config] the dashboard has not shown yet');
  }, SHOWS_WITHIN_MS);
  openBookingDashboard({ intent: 'manage', dataset: await datasetOf(widgetId?.trim()) });
}

async function wantsBooking({ vertical, confidence, suggestedAction }: IntentDetection): Promise<boolean> {
  if (vertical !== 'booking') return false;
  if (confidence >= INTENT_AUTO_START_THRESHOLD) return true;
  const mayAsk = suggestedAction === 'ask-user' && confidence >= INTENT_ASK_USER_THRESHOLD;
  const words = { title: t('booking.intentConfirmTitle'), confirmLabel: t('booking.intentConfirmLabel') };
  return mayAsk && showConfirmOverlay(t('booking.intentConfirmBody'), words);
}

async function datasetOf(publicId: string | undefined): Promise<BookingDataset | undefined> {
  const workspaceId = activeWorkspace.get()?.id;
  if (!publicId || !workspaceId || !canAskService()) return undefined;
  try {
    const route = `/workspaces/${encodeURIComponent(workspaceId)}/booking-datasets`;
    const { datasets = [] } = await apiFetch<{ datasets?: BookingDataset[] }>('GET', route);
    return { publicId, id: datasets.find((dataset) => dataset.publicId === publicId)?.id ?? null };
  } catch {
    return undefined;
  }
}
