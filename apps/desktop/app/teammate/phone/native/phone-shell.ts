// The phone's program around the page, as the search of its photos knows it.
import { nativeInfo } from '../../../core/phone/bridge.ts';
import { nativeBridge, type PhoneBridge } from './capabilities.ts';

/** Three numbers with points; null outside a phone's program. */
export function phoneShellVersion(): string | null {
  return nativeInfo()?.shell ?? null;
}

export function shellPhotosBridge(): PhoneBridge {
  return nativeBridge;
}
