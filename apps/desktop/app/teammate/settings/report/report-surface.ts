/*
 * Tells which surface a report comes from: the phone shell's own platform first, then a plain
 * browser where `window.teammateW3` is missing, and last the user agent.
 */
import type { ReportSurface } from '#shared/service/support.ts';
import { shellInfo } from '../versions/shell-info.ts';

/** Which program this page runs in. */
export function reportSurface(): ReportSurface {
  const phone = shellInfo();
  if (phone) return phone.platform === 'ios' ? 'iphone' : 'android';
  if (!window.teammateW3) return 'browser';
  const { userAgent } = navigator;
  if (userAgent.includes('Mac OS X')) return 'mac';
  return userAgent.includes('Windows') ? 'windows' : 'linux';
}
