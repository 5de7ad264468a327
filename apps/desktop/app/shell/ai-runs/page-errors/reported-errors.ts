// Collects what goes wrong in the scripts of the pages that are opened, and decides when the person is told of it.
import { shapeAddress } from '#shared/telemetry/address-shapes.ts';
import {
  buildClientErrorDigest,
  type ClientErrorDigest,
  type ClientErrorReport,
  isBenignBrowserNotice,
} from '#shared/telemetry/client-errors.ts';
import { classifyError } from '#shared/telemetry/error-class.ts';
import { aiCallOffered } from '../../../core/ai/ai-gate.ts';
import { beaconPageRuntimeError } from '../../../core/boot/crash-report.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { API_ORIGIN } from '../../../core/settings.ts';
import { createStore } from '../../../core/store.ts';
import { translateStandalone as t } from '../../../core/words/translate.ts';
import { isPlatformServerFailure } from '../../../documents/checks/page-issues.ts';
import { previewUrlToFilePath } from '../../../editor/frame/frame-address.ts';
import {
  PAGE_CLIENT_ERROR_EVENT,
  PAGE_SCRIPT_ERROR_EVENT,
  tellEarlyErrors,
} from '../../../editor/reports/answer-reports.ts';
import { mayEdit, openFile, remoteContentVersion } from '../../open-page/open-file.ts';
import { confirmServiceReachable } from '../../open-page/together/connection-facts.ts';
import { place } from '../../place/place.ts';
import { aiRunning, aiTarget } from '../run-status.ts';

export interface ClientErrorEvent extends ClientErrorReport {
  /** The page that reported it: its drive path, or its address. */
  page?: unknown;
}

export interface PageErrorReport {
  filePath: string;
  count: number;
  errors: ClientErrorDigest;
  /** The fix by AI is offered. */
  healable: boolean;
}

export const PILL_AFTER_MS = 3500;
/** What fails so soon after the service itself is most likely not the page's fault. */
export const PLATFORM_FAILURE_HOLD_MS = 60_000;

/** Null while the pill is hidden. */
export const pageErrorReport = createStore<PageErrorReport | null>(null);
/** By the page's path: how many fixes by AI have been started for it. */
export const fixAttempts = new Map<string, number>();

const clientErrors = new Map<string, ClientErrorDigest>();
const platformFailures = new Map<string, number>();
/** How many kinds of failure a page had when its pill was put away. */
const dismissed = new Map<string, number>();
const log = createLogger('page-errors');
let pillTimer: ReturnType<typeof setTimeout> | undefined;

/** Works until the function that it answers is called. */
export function installPageErrors(): () => void {
  const stop = new AbortController();
  const on = (name: string, hear: (report: ClientErrorEvent) => void) =>
    window.addEventListener(name, (event) => hear((event as CustomEvent).detail ?? {}), {
      signal: stop.signal,
    });
  on(PAGE_CLIENT_ERROR_EVENT, onClientError);
  on(PAGE_SCRIPT_ERROR_EVENT, onScriptError);
  tellEarlyErrors();
  const end = remoteContentVersion.subscribe(() => forgetPageErrors(openFile.get()?.filePath ?? ''));
  return () => {
    end();
    stop.abort();
    clearTimeout(pillTimer);
  };
}

export function surfacePageErrorPill(filePath: string | undefined): void {
  const file = openFile.get();
  if (!file || file.filePath !== filePath || file.isSystemGenerated || isAiAtWork(filePath)) return;
  const errors = digestOf(filePath);
  if (errors.every(({ kind }) => kind === 'broken-link') || errors.length === dismissed.get(filePath)) return;
  const age = Date.now() - (platformFailures.get(filePath) ?? Number.NEGATIVE_INFINITY);
  if (age < PLATFORM_FAILURE_HOLD_MS) {
    log.info('[page-error] held: the service has failed', age);
    return;
  }
  pageErrorReport.set({
    filePath,
    count: errors.length,
    errors,
    healable: !fixAttempts.has(filePath) && mayFix(),
  });
}

/** Whether an AI may be set to the open page's errors at this moment. */
export function mayFix(): boolean {
  const file = openFile.get();
  if (!file || !mayEdit(file) || place.get().previewMode) return false;
  return aiCallOffered('chat.file-edit') && !isAiAtWork(file.filePath);
}

export function digestOf(filePath: string): ClientErrorDigest {
  return clientErrors.get(filePath) ?? [];
}

/** The page has been changed: what failed in it before says nothing of it now. */
export function forgetPageErrors(filePath: string): void {
  clientErrors.delete(filePath);
  dismissed.delete(filePath);
  pageErrorReport.update((report) => (report?.filePath === filePath ? null : report));
}

/** The pill comes back only for a failure that the person hasn't been told of. */
export function dismissPageErrors(): void {
  const report = pageErrorReport.get();
  if (report) dismissed.set(report.filePath, report.count);
  pageErrorReport.set(null);
}

/** The origins at which the service answers. */
export function platformOrigins(): string[] {
  return [location.origin, API_ORIGIN];
}

function onClientError(report: ClientErrorEvent): void {
  const { kind, message, source, status, page } = report;
  if (!kind || !message) return;
  const filePath = openFile.get()?.filePath;
  if (isPlatformServerFailure(report, platformOrigins())) {
    if (filePath) platformFailures.set(filePath, Date.now());
    log.warn('[page-client-error] platform server failure — not the page', status);
    void confirmServiceReachable();
    return;
  }
  tellService(report);
  if (!filePath) return;
  if (typeof page === 'string' && page !== filePath && previewUrlToFilePath(page) !== filePath) {
    log.info('[page-client-error] from another page — not this file');
    return;
  }
  if (aiTarget.get().path === filePath) return;
  record(filePath, report);
  log.warn('[page-client-error]', kind, source, String(message).slice(0, 160));
  clearTimeout(pillTimer);
  pillTimer = setTimeout(() => surfacePageErrorPill(openFile.get()?.filePath), PILL_AFTER_MS);
}

function onScriptError({ kind: said, message, source, line, col }: ClientErrorReport): void {
  const kind = said === 'unhandledrejection' ? said : 'error';
  if (kind === 'error' && isBenignBrowserNotice(message)) return;
  const report = { kind, message: String(message ?? '').slice(0, 500), source, line, col };
  log.warn('[page-script-error]', report);
  tellService(report);
  const file = openFile.get();
  // A page that is only half written fails in many ways.
  if (file && aiTarget.get().path !== file.filePath) record(file.filePath, report);
  surfacePageErrorPill(file?.filePath);
  if (!file || file.isSystemGenerated)
    showToast(t('pageError.viewerNotice'), { kind: 'warning', durationMs: 5000 });
}

/** Which faults pages have, without a word of what stands in them. */
function tellService(report: ClientErrorReport): void {
  const textOf = (value: unknown) => (typeof value === 'string' ? value : '');
  const source = textOf(report.source);
  beaconPageRuntimeError(report, {
    class: classifyError(textOf(report.kind), textOf(report.message), source),
    ...(LEADS_OUT.test(source) && { source: shapeAddress(source) }),
  });
}

/** Of these addresses no word of the page is left in their shape; a name within the workspace would say what it is about. */
const LEADS_OUT = /^(?:(?:https?:)?\/\/|#|(?:data|mailto|tel|sms):)/i;

/** An error that comes again and again pushes no other one out. */
function record(filePath: string, report: ClientErrorReport): void {
  clientErrors.set(filePath, buildClientErrorDigest([...digestOf(filePath), report]));
}

function isAiAtWork(filePath: string): boolean {
  const { path, streaming } = aiTarget.get();
  return aiRunning.get().active || streaming || path === filePath;
}
