/** Puts a line to sign below the caret, for the role that the command names. */
import { buildSignatureBlock } from '../../editing/document-tools/signing.ts';
import { registerToolbarCommands } from '../../editing/toolbar/dispatcher.ts';
import { insertBelow } from './at-caret.ts';

export function installSignatureLines(): void {
  registerToolbarCommands({
    insertSignatureLine: ({ value = '' }) =>
      void insertBelow(buildSignatureBlock(document, value), 'Signature line'),
  });
}
