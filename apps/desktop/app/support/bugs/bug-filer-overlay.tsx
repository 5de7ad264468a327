// A person says what doesn't work where they are, with a picture and the program's messages if they like. What they have
// written waits for them until it is sent, also when they close the dialog.
import { ImagePlus, X } from 'lucide-react';
import { type ChangeEvent, type CSSProperties, type ReactNode, useId, useRef, useState } from 'react';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import {
  QuietDialog,
  QuietField,
  QuietPrimary,
  quietInputClass,
} from '../../core/kit/dialogs/quiet-dialog.tsx';
import '../../core/kit/movement/arrival.css';
import { getConsoleCapture } from '../../core/log/console-capture.ts';
import { createLogger } from '../../core/log/logger.ts';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { errText } from '../../core/service/network-error.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { compressImageToDataUrl } from '../../drive/files/image-upload.ts';
import { useKeyboardReturn } from '../../editor/view/keyboard-return.ts';
import { Tick } from '../tick.tsx';
import { changeDraft, draftKey, forgetSent, useTicketDraft } from '../tickets/ticket-drafts.ts';
import './bugs.css';
import { useProblem } from '../../core/service/use-problem.ts';
import { DrawnTile } from './drawn-tile.tsx';
import { type FiledReport, fileBug } from './file-bug.ts';
import { ReportDialog } from './report-dialog.tsx';
import { deriveReporterIdentity } from './reporter.ts';

const log = createLogger('BugFiler');

/**
 * The text, the picture and the consent live in the draft store and outlast this component. The
 * tick for the console, the error and the busy state are its own and start afresh each time the
 * dialog opens.
 */
export function BugFilerOverlay({ onClose }: Pick<OverlayProps<unknown>, 'onClose'>): ReactNode {
  useKeyboardReturn();
  const { t } = useTranslation();
  const user = useStore(session, (now) => now.user);
  // The user's id is part of the key, so two people who use the same browser don't meet each
  // other's drafts.
  const name = draftKey(user?.id ?? '', 'bug');
  const draft = useTicketDraft(name);
  // The function itself is passed, so React calls it once, at the first render. The messages are
  // those from before the person began to write, and later renders don't change them.
  const [captured] = useState(getConsoleCapture);
  const [withConsole, setWithConsole] = useState(true);
  const [error, setError] = useProblem(t('bug.open'));
  const [isBusy, setBusy] = useState(false);
  // As soon as this is set, the form gives way to the view with the report's id.
  const [filed, setFiled] = useState<FiledReport | null>(null);
  const textId = useId();
  // A report takes one picture, so only the first file counts; an empty list leaves this
  // undefined.
  const [screenshot] = draft.files;

  // Sends the draft as it stood when the person pressed. `fileBug` either gives the filed report
  // or throws, and a throw ends up as words in the form.
  const submit = async (): Promise<void> => {
    // A second press during sending would otherwise file the report twice.
    if (isBusy) return;
    setError('');
    setBusy(true);
    const words = { description: draft.text, hasConsent: draft.mayAccess, screenshot };
    try {
      // When the tick is off, the messages are replaced by an empty text and don't leave the
      // window.
      setFiled(await fileBug({ ...words, consoleLog: withConsole ? captured : '' }, t));
      // Reached only after the filing has succeeded, so a failed attempt keeps everything that was
      // written for another try.
      forgetSent(name, draft);
    } catch (failure) {
      setError(errText(failure, t('bug.errNetwork')));
    }
    // Runs after success and failure alike, since the `catch` above lets nothing through; without
    // it a failed report couldn't be sent again.
    setBusy(false);
  };

  // This return must stay below all the hooks, because React needs the same hooks in the same
  // order on each render.
  if (filed) return <FiledView filed={filed} onClose={onClose} />;
  const { email } = deriveReporterIdentity(user);
  return (
    <ReportDialog
      title={t('bug.title')}
      subtitle={t('bug.lede', { email })}
      testId="bug-filer"
      send={t('bug.send')}
      isBusy={isBusy}
      onSend={() => void submit()}
      onClose={onClose}
    >
      <div className="bg-form" data-ds-arriving="">
        <Part at={0}>
          <DrawnTile />
        </Part>
        <Part at={1}>
          <QuietField label={t('bug.description')} htmlFor={textId}>
            <textarea
              id={textId}
              className={quietInputClass}
              rows={5}
              maxLength={5000}
              value={draft.text}
              onChange={(event) => changeDraft(name, () => ({ text: event.target.value }))}
            />
          </QuietField>
        </Part>
        <Part at={2}>
          <Screenshot name={name} onFailure={setError} />
        </Part>
        <Part at={3}>
          <Tick isOn={withConsole} onChange={setWithConsole} words={t('bug.withConsole')} />
          <Tick
            isOn={draft.mayAccess}
            onChange={(mayAccess) => changeDraft(name, () => ({ mayAccess }))}
            words={t('bug.consent')}
          />
        </Part>
        {error && (
          <p className="bg-error" role="alert">
            {error}
          </p>
        )}
      </div>
    </ReportDialog>
  );
}

/** The picture that goes along, which can be taken out again. */
function Screenshot({ name, onFailure }: { name: string; onFailure(words: string | null): void }): ReactNode {
  // Reads the same draft as the form, by `name`, so a picture that is added or removed here is
  // also the one that `submit` sends.
  const { t } = useTranslation();
  const picker = useRef<HTMLInputElement>(null);
  const [screenshot] = useTicketDraft(name).files;

  // Checks the chosen file, shrinks it to a data URL and puts it into the draft. Closing the
  // picker without a choice changes nothing.
  const onFileChosen = async (event: ChangeEvent<HTMLInputElement>): Promise<void> => {
    // Kept before the first `await`: React clears `currentTarget` once the handler has returned to
    // it, and the input is needed again at the end.
    const input = event.currentTarget;
    const file = input.files?.[0];
    if (!file) return;
    // `accept` is only a hint to the picker, and a person can still choose another kind of file.
    // One whose type the browser doesn't know has an empty type and is refused too.
    if (!file.type.startsWith('image/')) return onFailure(t('bug.errNotImage'));
    try {
      const picture = await compressImageToDataUrl(file);
      // The list is replaced, not added to, so there is never more than one picture.
      changeDraft(name, () => ({ files: [picture] }));
      // Takes away the message of an earlier attempt that failed.
      onFailure(null);
    } catch (failure) {
      // The log gets the cause, the person a plain sentence. The draft is untouched, so an earlier
      // picture would stay.
      log.warn('[bug-filer] upload compress failed', failure);
      onFailure(t('bug.errReadFailed'));
    }
    // Without this, choosing the same file again, say after taking the picture out, would fire no
    // `change` event.
    input.value = '';
  };

  // The file input is hidden, and the button opens its picker through the ref. Once there is a
  // picture, the button makes way for it and can return only when the picture is removed.
  return (
    <>
      <input
        ref={picker}
        type="file"
        accept="image/*"
        hidden
        data-testid="bug-screenshot"
        onChange={(event) => void onFileChosen(event)}
      />
      {screenshot ? (
        <span className="bg-picture">
          <img src={screenshot} alt={t('bug.screenshot')} />
          <IconButton
            label={t('bug.removeScreenshot')}
            onClick={() => changeDraft(name, () => ({ files: [] }))}
          >
            <X size={14} aria-hidden="true" />
          </IconButton>
        </span>
      ) : (
        <Button look="outline" onClick={() => picker.current?.click()}>
          <ImagePlus size={16} aria-hidden="true" />
          {t('bug.addScreenshot')}
        </Button>
      )}
    </>
  );
}

/** Comes in after those before it. */
function Part({ at, children }: { at: number; children: ReactNode }): ReactNode {
  // The form numbers its parts from 0 to 3 in the order they are shown. `CSSProperties` doesn't
  // know custom properties such as `--ds-i`, hence the cast.
  return (
    <div data-ds-in="" style={{ '--ds-i': at } as CSSProperties}>
      {children}
    </div>
  );
}

/**
 * Takes the place of the whole report dialog. The draft is already forgotten by then, so closing
 * is all that is left to do, and the id is shown for the person to note.
 */
function FiledView({ filed, onClose }: { filed: FiledReport; onClose(): void }): ReactNode {
  const { t } = useTranslation();
  return (
    <QuietDialog
      title={t('bug.filedTitle')}
      subtitle={t('bug.filedBody')}
      testId="bug-filed"
      onClose={onClose}
      footer={
        <QuietPrimary data-autofocus="" onClick={onClose}>
          {t('common.close')}
        </QuietPrimary>
      }
    >
      <code className="bg-id">{filed.publicId}</code>
    </QuietDialog>
  );
}
