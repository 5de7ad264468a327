// The button for what goes along with a message: files, a link, and on a phone a scan.
import { Link2, Paperclip, ScanLine } from 'lucide-react';
import { type FormEvent, type ReactNode, useId, useRef, useState } from 'react';
import { CHAT_ATTACH_ACCEPT } from '#shared/chat/attachment-rules.ts';
import { fullAddress } from '../../core/address/full-address.ts';
import { chooseFiles } from '../../core/host/choose-files.ts';
import { isElectronRuntime } from '../../core/host/host.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { hasNativeCap, nativeCall } from '../../core/phone/bridge.ts';
import { useTranslation } from '../../core/words/provider.tsx';

/**
 * Lets a person add files, a link or a phone scan to a message. With neither a link handler nor a
 * scanner there is only one choice, so the button opens the file chooser directly; otherwise it
 * opens a popover with a row for each way. Picked files and scans both end in `onFiles`, while a
 * typed link goes through `LinkField` to `onLink`. The popover is hidden before the chooser or
 * scanner starts, but stays open for a link until that link has been taken.
 */
export interface AttachButtonProps {
  /** As if they had been picked. */
  onFiles(files: File[]): void;
  /** Takes a full address; true closes the menu. Without it there are no links. */
  onLink?(url: string): Promise<boolean> | boolean;
  /** The menu has closed after a link was taken, and the person was still in it. */
  onDone?(): void;
}

/**
 * Both the check for the scanner and the call to it use this name, so the row appears for exactly
 * the call it makes.
 */
const SCAN = 'scan.document';

export function AttachButton({ onFiles, onLink, onDone }: AttachButtonProps): ReactNode {
  const { t } = useTranslation();
  const menuId = useId();
  const menu = useRef<HTMLDivElement>(null);
  // The plain button has no popover. The ref is null there and closing does nothing, which lets
  // both forms share `pick`.
  const close = () => menu.current?.hidePopover();
  const canScan = hasNativeCap(SCAN);
  const pick = async () => {
    close();
    const files = await chooseFiles({ accept: ACCEPT(), multiple: true });
    // A choice that was called off gives no files and is not reported.
    if (files.length > 0) onFiles(files);
  };
  const scan = async () => {
    close();
    const file = await scanned();
    if (file) onFiles([file]);
  };
  if (!onLink && !canScan)
    return (
      <IconButton label={t('chat.attach.files')} testId="chat-attach" onClick={() => void pick()}>
        <Paperclip size={18} aria-hidden="true" />
      </IconButton>
    );
  return (
    <>
      <IconButton
        className="cht-attach"
        label={t('chat.attach.open')}
        testId="chat-attach"
        popoverTarget={menuId}
      >
        <Paperclip size={18} aria-hidden="true" />
      </IconButton>
      <div
        ref={menu}
        id={menuId}
        popover="auto"
        className="cht-attach-menu"
        role="dialog"
        aria-label={t('chat.attach.open')}
      >
        <Button testId="chat-attach-files" onClick={() => void pick()}>
          <Paperclip size={16} aria-hidden="true" />
          {t('chat.attach.files')}
        </Button>
        {canScan && (
          <Button onClick={() => void scan()}>
            <ScanLine size={16} aria-hidden="true" />
            {t('chat.attach.scan')}
          </Button>
        )}
        {onLink && (
          <LinkField
            onLink={onLink}
            onDone={() => {
              // The answer takes a while: whoever writes elsewhere by then goes on there.
              const isStillHere = menu.current?.contains(document.activeElement);
              // The focus has to be read before this: hiding the popover moves the focus out of
              // it, and the person would seem to have left.
              close();
              if (isStillHere) onDone?.();
            }}
          />
        )}
      </div>
    </>
  );
}

/** Recordings are written down by the desktop program. */
const ACCEPT = () => CHAT_ATTACH_ACCEPT + (isElectronRuntime() ? ',audio/*,video/*' : '');

/**
 * Keeps its own text, error and busy state. `onDone` runs only if `onLink` answered true and the
 * text is still the one that was submitted.
 */
function LinkField({ onLink, onDone }: Required<Pick<AttachButtonProps, 'onLink' | 'onDone'>>): ReactNode {
  const { t } = useTranslation();
  const errorId = useId();
  const [address, setAddress] = useState('');
  // `add` sees the address as it was when submitted, while this ref is rewritten at each render.
  // If `one.example` is submitted and `two.example` typed during the wait, the two differ and the
  // new text stays.
  const typed = useRef(address);
  typed.current = address;
  const [error, setError] = useState('');
  const [isBusy, setBusy] = useState(false);
  const add = async (event: FormEvent) => {
    event.preventDefault();
    // A second submit during the wait is dropped, so one address is not handed over twice.
    if (isBusy) return;
    const url = fullAddress(address);
    // Returns before the busy state is set, so there is nothing to undo.
    if (!url) return setError(t('materials.urlInvalid'));
    setError('');
    setBusy(true);
    try {
      // The next address may be typed by then.
      if (!(await onLink(url)) || typed.current !== address) return;
      setAddress('');
      onDone();
    } catch (failure) {
      // Anything can be thrown, even null, so a missing `data` becomes an empty object. Only a
      // message that is a non-empty string is shown; otherwise the general sentence stands in.
      const { message } = ((failure as { data?: unknown } | null)?.data ?? {}) as { message?: unknown };
      setError(typeof message === 'string' && message ? message : t('materials.urlInvalid'));
    } finally {
      // Runs after the early return too, so the form can be used again when a link was not taken
      // or the text has changed.
      setBusy(false);
    }
  };
  return (
    <form className="cht-link" noValidate onSubmit={(event) => void add(event)}>
      <Link2 size={16} aria-hidden="true" />
      <input
        type="url"
        value={address}
        placeholder={t('chat.attach.link')}
        aria-label={t('chat.attach.link')}
        aria-invalid={error !== '' || undefined}
        aria-describedby={error ? errorId : undefined}
        onChange={({ target }) => {
          setAddress(target.value);
          setError('');
        }}
      />
      <Button type="submit" look="outline" busy={isBusy}>
        {t('chat.attach.addLink')}
      </Button>
      {error && (
        <p id={errorId} role="alert">
          {error}
        </p>
      )}
    </form>
  );
}

/** Nothing when the person changes their mind, or the scan goes wrong. */
async function scanned(): Promise<File | null> {
  try {
    const { pdfBase64, name } = await nativeCall<{ pdfBase64: string; name?: string }>(SCAN);
    // Malformed base64 throws here, and the catch turns it into null like a scan that was called
    // off.
    const bytes = Uint8Array.fromBase64(pdfBase64);
    return new File([bytes], name || 'Scan.pdf', { type: 'application/pdf' });
  } catch {
    return null;
  }
}
