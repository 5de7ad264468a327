import type { PhoneCapabilities, PhoneCapability } from '../../../teammate/phone/native/capabilities.ts';

/** What the phone answers to the capabilities whose names have this form. */
export type Answers<Names extends string = PhoneCapability> = {
  [Name in Extract<PhoneCapability, Names>]: (
    args: PhoneCapabilities[Name]['takes'],
  ) => Promise<PhoneCapabilities[Name]['answers']>;
};
