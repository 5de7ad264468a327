// What opens when a signature line is pressed: the sheet to sign it, or what is known of the signature.
import type { ReactNode } from 'react';
import type { SignatureSheetRequest } from '#shared/frame/doc-ui-message.ts';
import type { DocumentToolProps } from '../document-tools.tsx';
import { SignSheet } from './sign-sheet.tsx';
import { SignatureDetails } from './signature-details.tsx';

export interface SignatureSheetProps {
  ask: SignatureSheetRequest;
  page: DocumentToolProps['page'];
  /** The person's name, to begin with. */
  account: string;
  onClose(): void;
}

export function SignatureTool({ message, page, doors, onClose }: DocumentToolProps): ReactNode {
  const ask = message.signature;
  if (typeof ask?.selector !== 'string' || typeof ask.fingerprint !== 'string') return null;
  const props = { ask, page, account: doors.author, onClose };
  return ask.id ? <SignatureDetails key={ask.id} {...props} /> : <SignSheet key={ask.blockId} {...props} />;
}
