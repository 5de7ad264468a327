// Narrations and pictures for a page that this computer makes by itself, without any job: the window's own run stands for one.

import { parentOf } from '#shared/files/drive-path.ts';
import type { PendingRequest } from '#shared/page/making/pending-block.ts';
import { createLogger } from '../../core/log/logger.ts';
import { narrateOnDevice } from '../audio/narrate.ts';
import { drawOnDevice, isDrawn, namedPicture, savePicture } from '../pictures/draw.ts';
import { pictureFigureHtml } from '../pictures/figure.ts';
import { redrawPlace } from '../pictures/redraw.ts';
import { offerPictureModel, offerSpeechModel } from '../private-setup/offers.ts';
import { DEVICE_PREFIX, type ElementMark, type ElementRun, type ElementRuns, tell } from './element-run.ts';
import { land } from './land-element.ts';

/**
 * Counted in UTF-16 units, so a description of 1,500 goes to the model as its first 1,200.
 */
const LONGEST_REQUEST = 1200;

/**
 * Shares its logger name with the following and the landing of elements.
 */
const log = createLogger('element-create');

/**
 * The html goes into the page. Of the errors, makeHere tells 'cancelled' and 'unavailable' apart
 * from the rest.
 */
type Made = { html: string } | { error: string };

/** Makes the element. `onPhase` tells how far it is. */
type Make = (onPhase: (label: string) => void, signal: AbortSignal) => Promise<Made>;

/**
 * Settles only once the narration has landed, failed or been dropped. What narrateOnDevice throws
 * becomes a plain 'failed', so makeHere needs no catch of its own.
 */
export function narrateBlock(
  host: ElementRuns,
  pendingId: string,
  request: PendingRequest,
  pagePath: () => string,
  ele?: ElementMark,
): Promise<void> {
  const { title, heading, lang } = request.context;
  const wanted = {
    request: request.description.slice(0, LONGEST_REQUEST),
    title,
    heading,
    lang: lang || document.documentElement.lang || 'en',
    // Read when it is called, not now: the page may get another name while the speech is being
    // made.
    pageDir: () => parentOf(pagePath()),
  };
  const make: Make = async (onPhase, signal) => {
    try {
      return await narrateOnDevice(wanted, onPhase, signal);
    } catch (error) {
      log.warn('[element-create] narration save failed', String(error).slice(0, 120));
      return { error: 'failed' };
    }
  };
  return makeHere(host, pendingId, ele, { make, label: 'writing_narration', offer: offerSpeechModel });
}

/**
 * Draws, saves the picture in the media folder beside the page, and only then hands back the
 * figure, so the html never names a file whose saving has failed.
 */
export function drawBlock(
  host: ElementRuns,
  pendingId: string,
  request: PendingRequest,
  pagePath: () => string,
  ele?: ElementMark,
): Promise<void> {
  const { description, context, geometry, surface } = request;
  // A request without a geometry asks for a place of 0 by 0.
  const place = redrawPlace(geometry?.w ?? 0, geometry?.h ?? 0, '');
  // An empty description falls back to the heading, and that to the title.
  const wanted = {
    request: description.slice(0, LONGEST_REQUEST) || context.heading || context.title,
    place,
    kind: 'any' as const,
    page: context.title,
    language: context.lang || 'en',
  };
  const make: Make = async (_, signal) => {
    try {
      const drawn = await drawOnDevice(wanted, { signal });
      // Anything but a picture goes back as it is, so that makeHere can still tell a cancelled
      // drawing from a failed one.
      if (!isDrawn(drawn)) return drawn;
      const { name } = namedPicture(drawn, wanted.request);
      // The path is asked for after the drawing, so a renamed page gets the picture in its present
      // folder. The filter drops an empty parent: the path is then 'media/name', without a leading
      // slash.
      await savePicture([parentOf(pagePath()), 'media', name].filter(Boolean).join('/'), drawn.png);
      return { html: pictureFigureHtml({ ...drawn, name, description: drawn.alt, deck: surface === 'deck' }) };
    } catch (error) {
      log.warn('[element-create] picture save failed', String(error).slice(0, 120));
      return { error: 'failed' };
    }
  };
  return makeHere(host, pendingId, ele, { make, label: 'drawing', offer: offerPictureModel });
}

/**
 * Registers the run, reports its phases, then lands the result or tells why there is none.
 */
async function makeHere(
  host: ElementRuns,
  pendingId: string,
  ele: ElementMark | undefined,
  { make, label, offer }: { make: Make; label: string; offer(): Promise<boolean> },
): Promise<void> {
  const { runs } = host;
  const stop = new AbortController();
  const jobId = DEVICE_PREFIX + pendingId;
  const run: ElementRun = { pendingId, jobId, startedAt: Date.now(), landed: false, stop };
  if (ele) run.ele = ele;
  runs.set(pendingId, run);
  // Compares the run itself, not its id: a second request for the same placeholder replaces the
  // entry, and the older run must fall silent.
  const isCurrent = () => runs.get(pendingId) === run;
  const report = (phase: string) => {
    // Kept on the run as well, because follow reads it when the frame has been loaded anew.
    run.phase = phase;
    if (isCurrent())
      tell(host, pendingId, { status: 'running', jobId, label: phase, startedAt: run.startedAt });
  };
  report(label);
  const made = await make(report, stop.signal);
  // Stopped, left or replaced meanwhile. Whoever took the run out of the map has already told the
  // page what it needs.
  if (!isCurrent()) return;
  if ('html' in made) {
    // Kept before landing: if no editor is there now, a later follow finds it and lands it without
    // making it again.
    run.made = made.html;
    return landMade(host, run);
  }
  runs.delete(pendingId);
  // These two put the placeholder back to asking, since trying again may well work; everything
  // else shows as failed.
  const isAskedAgain = made.error === 'cancelled' || made.error === 'unavailable';
  tell(host, pendingId, isAskedAgain ? { status: 'ask' } : { status: 'failed', error: 'failed' });
  if (made.error === 'unavailable') await offer();
}

/** Whoever only looks at the page now has it in there when they write again. */
export async function landMade(host: ElementRuns, run: ElementRun): Promise<void> {
  await land(host, run, run.made!);
  // A run that could not land stays in the map with its html. The second check spares a newer run
  // under the same placeholder.
  if (run.landed && host.runs.get(run.pendingId) === run) host.runs.delete(run.pendingId);
}
