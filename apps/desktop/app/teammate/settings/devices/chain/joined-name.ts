// What a device of the person's is called where it has no name of its own.
import type { Translate } from '../../../../core/words/translate.ts';
import { labelOf } from '../../../onboarding/steps/devices/device-label.ts';

export interface NamedDevice {
  kind: string;
  platform: string;
  name?: string | null;
}

export function joinedName(t: Translate, { kind, platform, name }: NamedDevice): string {
  return name || t(`teammate.mydev.is.${labelOf(platform, kind)}`);
}
