/** Installs everything about the forms of a page. */
import { onHostMessage, postToHost } from '../../core/frame/host-link.ts';
import { provideDocuments } from '../../core/neighbours/documents.ts';
import { registerToolbarCommands } from '../../editing/toolbar/dispatcher.ts';
import { connectCopiedForms, giveForm, installCopiedForms } from './copied-forms.ts';
import { __classifyFormFieldKind } from './field-markup.ts';
import {
  __openFormInputEditor,
  FORM_COMMANDS,
  installFieldPresses,
  isFormFieldPress,
} from './form-commands.ts';
import { installFormUpkeep } from './form-upkeep.ts';
import { installFieldNaming } from './insert-fields.ts';
import { installFormMint } from './mint.ts';
import { installOptionTyping } from './option-typing.ts';
import { installSubmitCapture } from './submit-capture.ts';

export function startForms(): void {
  registerToolbarCommands(FORM_COMMANDS);
  provideDocuments({
    isFormFieldPress,
    __classifyFormFieldKind,
    __openFormInputEditor,
    connectCopiedForms,
    giveForm,
  });
  installFieldPresses();
  installFieldNaming();
  installOptionTyping();
  installFormMint();
  installFormUpkeep();
  installCopiedForms();
  const capture = installSubmitCapture((data) => postToHost('form:submitted', { data }));
  onHostMessage('form:kept', ({ ok }) => capture.settled(ok));
}
