// A name that is typed, and stands there like a signature.
import type { ReactNode } from 'react';
import { SIGNATURE_MAX_BYTES } from '#shared/service/partners/applications.ts';
import type { FieldProps } from '../../core/form/form-field.tsx';
import { renderTypedSignature } from '../../toolbars/tools/signing/typed-signature.ts';
import './form.css';

export interface SignatureFieldProps extends Partial<FieldProps> {
  value: string;
  onChange(name: string): void;
}

export function SignatureField({ value, onChange, ...field }: SignatureFieldProps): ReactNode {
  return (
    <input
      {...field}
      className="ds-field pk-signature"
      autoComplete="name"
      value={value}
      onChange={({ target }) => onChange(target.value)}
    />
  );
}

/** The picture that goes with an application. Undefined where none can be drawn: the typed name counts. */
export async function signatureImageOf(name: string): Promise<string | undefined> {
  if (!name.trim()) return undefined;
  const image = await renderTypedSignature(name.trim()).catch(() => '');
  return image && image.length <= SIGNATURE_MAX_BYTES ? image : undefined;
}
