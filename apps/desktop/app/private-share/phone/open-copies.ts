// The way to the private copies on this phone.
import { namedOverlay } from '../../core/overlays/named-overlay.ts';

export interface CopiesAbout {
  /** The copy that opens; without one, the list of them. */
  id?: string | null;
}

const phoneCopies = namedOverlay<CopiesAbout>('phoneCopies');

export function openPhoneCopies(shareId?: string | null): void {
  phoneCopies.open({ id: shareId });
}

export function closePhoneCopies(): void {
  phoneCopies.close();
}
