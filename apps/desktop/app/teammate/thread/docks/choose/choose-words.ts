// What the choose dock asks, and what its button says.
import type { Translate } from '../../../../core/words/translate.ts';

/** Who gets it: another person, or a device of one's own. */
export type Receiver = { kind: 'person'; name: string } | { kind: 'device'; name: string | null };

export interface Chosen {
  to: Receiver;
  rows: number;
  /** So many files go at once, beyond those listed. */
  whole: number | null;
  /** So many things were asked for, each with its rows. */
  groups: number | null;
  isMulti: boolean;
  picked: number;
}

export function chooseTitle(
  t: Translate,
  locale: string,
  { to, whole, groups, isMulti, rows }: Chosen,
): string {
  if (to.kind === 'device') return t('teammate.thread.sendThisToDeviceQ', { device: deviceName(t, to) });
  const { name } = to;
  if (whole !== null) return t('teammate.thread.sendAllQ', { name, count: figure(whole, locale) });
  if (groups !== null) return t('teammate.thread.sendAllQ', { name, count: groups });
  if (isMulti) return t('teammate.thread.whichShouldQ', { name });
  return t(rows === 1 ? 'teammate.thread.sendThisQ' : 'teammate.thread.whichOneQ', { name });
}

export function sendLabel(
  t: Translate,
  locale: string,
  { to, whole, groups, isMulti, picked }: Chosen,
): string {
  if (picked === 0) return t('teammate.thread.pickToSend');
  if (to.kind === 'device') return t('teammate.thread.sendToDevice', { device: deviceName(t, to) });
  const { name } = to;
  if (whole !== null) return t('teammate.thread.sendAll', { count: figure(whole, locale) });
  if (groups !== null) {
    return picked === groups
      ? t('teammate.thread.sendAll', { count: groups })
      : t('teammate.thread.sendKofN', { k: picked, n: groups });
  }
  if (isMulti && picked > 1) return t('teammate.thread.sendNTo', { count: picked, name });
  return t('teammate.thread.sendTo', { name });
}

export function deviceName(t: Translate, { name }: { name: string | null }): string {
  return name || t('teammate.thread.thisDevice');
}

function figure(count: number, locale: string): string {
  try {
    return count.toLocaleString(locale);
  } catch {
    return String(count);
  }
}
