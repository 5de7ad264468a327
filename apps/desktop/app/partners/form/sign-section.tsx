// The end of an application: the terms, what somebody confirms, and their name under it.
import type { ReactNode } from 'react';
import { FormField } from '../../core/form/form-field.tsx';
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
  /** Is missing, and to be marked. */
  isMissing?(part: keyof Signing): boolean;
}

export function SignSection(props: SignSectionProps): ReactNode {
  const { title, terms, words, signing, onChange, isMissing } = props;
  return (
    <section className="pk-form">
      {title}
      <div className="pk-wide">{terms}</div>
      <TickField
        isOn={signing.agreedToTerms}
        onChange={(agreedToTerms) => onChange({ agreedToTerms })}
        invalid={isMissing?.('agreedToTerms')}
      >
        {words.agreedToTerms}
      </TickField>
      <TickField
        isOn={signing.declarationAgreed}
        onChange={(declarationAgreed) => onChange({ declarationAgreed })}
        invalid={isMissing?.('declarationAgreed')}
      >
        {words.declarationAgreed}
      </TickField>
      <FormField required wide label={words.signatureName} invalid={isMissing?.('signatureName')}>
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
