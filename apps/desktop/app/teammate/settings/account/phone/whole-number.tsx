import type { ReactNode } from 'react';
import { inInternationalForm } from '../../../../accounts/phone/phone-numbers.ts';

export function WholeNumber({ number }: { number: string }): ReactNode {
  return <bdi dir="ltr">{inInternationalForm(number)}</bdi>;
}
