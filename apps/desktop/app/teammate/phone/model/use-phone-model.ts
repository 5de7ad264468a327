// Keeps the model that looks at pictures on its way to the phone.
import type { ModelLine } from './model-line.ts';

export interface PhoneModel {
  /** The model is coming to this phone. */
  coming: boolean;
  /** "ready" once it can look at pictures. */
  meaning: string | null;
  line: ModelLine | null;
  /** The size of its download, */
  bytes: number | null;
  /** and what of it lies on the phone. */
  onPhone: number | null;
}

const NONE: PhoneModel = { coming: false, meaning: null, line: null, bytes: null, onPhone: null };

export function usePhoneModel(_wanted: boolean): PhoneModel {
  return NONE;
}
