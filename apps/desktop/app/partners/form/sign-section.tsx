// The end of an application: the terms, what somebody confirms, and their name under it.
import type { ReactNode } from 'react';
import { FormField } from './form-field.tsx';
import { SignatureField } from './signature-field.tsx';
import { TickField } from './tick-field.tsx';

export interface Signing {
  agreedToTerms: boolean;
  declarationAgreed: boolean;
  signatureName: string;
}

export const UNSIGNED: Signing = { agreedToTerms: false, declarationAgreed: false, signatureName: '' };

export interface SignSectionProps {
  title: ReactNode;
  /** To be read before they are accepted. */
  terms: ReactNode;
  words: Record<keyof Signing, string>;
  signing: Signing;
  onChange(part: Partial<Signing>): void;
}

export function SignSection({ title, terms, words, signing, onChange }: SignSectionProps): ReactNode {
  return (
    <section className="pk-form">
      {title}
      <div className="pk-wide">{terms}</div>
      <TickField isOn={signing.agreedToTerms} onChange={(agreedToTerms) => onChange({ agreedToTerms })}>
        {words.agreedToTerms}
      </TickField>
      <TickField
        isOn={signing.declarationAgreed}
        onChange={(declarationAgreed) => onChange({ declarationAgreed })}
      >
        {words.declarationAgreed}
      </TickField>
      <FormField required wide label={words.signatureName}>
        {(field) => (
          <SignatureField
            {...field}
            value={signing.signatureName}
            onChange={(signatureName) => onChange({ signatureName })}
          />
        )}
      </FormField>
    </section>
  );
}
