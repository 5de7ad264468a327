// How far the model is that looks at the phone's pictures.
import type { ReactNode } from 'react';
import { shellPlatform } from '../../../core/phone/share-and-touch.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { modelLineKey } from '../../phone/model/model-facts.ts';
import { type PhoneModel, usePhoneModel } from '../../phone/model/use-phone-model.ts';
import type { StepContext } from '../stack/step-context.ts';
import { SettingRow } from '../you/setting-row.tsx';

/**
 * Shows nothing unless the model is coming to this phone.
 */
export function PhoneModelRow({ ctx: { t } }: { ctx: StepContext }): ReactNode {
  const model = usePhoneModel(true);
  if (!model.coming) return null;
  const device = t(`teammatePhoneMedia.device.${deviceWord(shellPlatform(), navigator)}`);
  return (
    <SettingRow title={t('teammatePhoneMedia.ready.settings', { device })} sub={modelWords(t, model, device)} />
  );
}

/**
 * The order decides: a download under way comes first, then the size that lies on the phone, then
 * the size that is expected.
 */
export function modelWords(t: Translate, model: PhoneModel, device: string): string {
  const { line, onPhone, meaning, bytes } = model;
  // `more` is spread last, so the size on the phone can replace the expected one.
  const words = (key: string, more: Record<string, string> = {}): string =>
    t(`teammatePhoneMedia.${key}`, { device, size: mbWords(bytes), ...more });
  if (line?.kind === 'progress') return words(modelLineKey(line), { pct: String(line.pct ?? 0) });
  if (onPhone) return words('ready.settingsSize', { size: mbWords(onPhone) });
  // Without `bytes` the size would be an empty text, so the words that name a size are not used.
  return words(meaning === 'ready' && bytes ? 'ready.settingsSize' : 'ready.getting');
}

/** Whole megabytes, and never none of something. */
export function mbWords(bytes: number | null | undefined): string {
  // 400,000 bytes round to 0 and are raised to 1 MB; 87,600,000 read 88 MB. Zero, null and
  // undefined give an empty text.
  return bytes && bytes > 0 ? `${Math.max(1, Math.round(bytes / 1_000_000))} MB` : '';
}

/** A tablet says that it is a computer. */
export function deviceWord(
  platform: string | null | undefined,
  { userAgent, maxTouchPoints }: Pick<Navigator, 'userAgent' | 'maxTouchPoints'>,
): 'iphone' | 'ipad' | 'phone' {
  // The platform goes first: on Android, even a user agent that names a Macintosh gives `phone`.
  if (platform !== 'ios') return 'phone';
  return /iPad/.test(userAgent) || (/Macintosh/.test(userAgent) && maxTouchPoints > 1) ? 'ipad' : 'iphone';
}
