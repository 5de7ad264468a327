// Asks for the name of a new workspace; its address and a few words about it are there for those who want them.
import { type FormEvent, type ReactNode, useId, useRef, useState } from 'react';
import { fold } from '#shared/text/fold.ts';
import { Button } from '../core/kit/controls/button.tsx';
import { QuietDialog, QuietField, quietInputClass } from '../core/kit/dialogs/quiet-dialog.tsx';
import { prefersReducedMotion } from '../core/kit/movement/reduced-motion.ts';
import { useTranslation } from '../core/words/provider.tsx';
import './create-workspace-overlay.css';

/**
 * Told apart by the presence of the error key, so a success must not carry one, not even an empty
 * one.
 */
export type CreateWorkspaceResult = { error: string } | { slug?: string };

export interface CreateWorkspaceOverlayProps {
  /** Without a slug, the service chooses the address. It answers a failure, and never throws one. */
  onCreate(name: string, slug?: string, about?: string): Promise<CreateWorkspaceResult>;
  /** Before the dialog closes. */
  onCreated?(slug: string): void;
  /**
   * Called on cancel as well as after a success, where it comes last.
   */
  onClose(): void;
}

const LEAVE_MS = 180;

/**
 * Shows one required field and two that open on request. A submit passes the trimmed values to
 * onCreate; an error keeps the dialog open with everything typed, and a success fades it out
 * before telling the caller.
 */
export function CreateWorkspaceOverlay({
  onCreate,
  onCreated,
  onClose,
}: CreateWorkspaceOverlayProps): ReactNode {
  const { t } = useTranslation();
  // The submit button sits in the footer, outside the form, and is tied to it by this id.
  const id = useId();
  const form = useRef<HTMLFormElement>(null);
  const [name, setName] = useState('');
  /** Null until the person has a say in it. */
  const [address, setAddress] = useState<string | null>(null);
  // Null means the field is not shown; an empty string means it is open and still blank.
  const [about, setAbout] = useState<string | null>(null);
  const [error, setError] = useState('');
  const [submitting, setSubmitting] = useState(false);

  const handleSubmit = async (event: FormEvent): Promise<void> => {
    event.preventDefault();
    // Enter in a field can submit again while the first request is running, and that would create
    // a second workspace.
    if (submitting) return;
    // A name of nothing but spaces counts as missing. The same line clears the error of the
    // previous try.
    setError(name.trim() ? '' : t('createWorkspace.errNameRequired'));
    if (!name.trim()) return;
    setSubmitting(true);
    // The address is cleaned again here because Enter submits without a blur: "My Team" typed
    // there goes out as "my-team". If nothing usable is left, undefined lets the service choose.
    const result = await onCreate(
      name.trim(),
      addressFrom(address ?? '') || undefined,
      about?.trim() || undefined,
    );
    if ('error' in result) {
      // A taken address is recognised by the words of the error, in any case. Other errors are
      // shown as they came.
      const isTaken = /not available/i.test(result.error);
      // Opens the address field if it was closed, filled from the name, so the person has
      // something to edit. An address they typed stays.
      if (isTaken) setAddress(address ?? addressFrom(name));
      setError(isTaken ? t('createWorkspace.addressTakenNow') : result.error);
      // Submitting ends only on this path. After a success it stays true through the fade, which
      // blocks another submit.
      setSubmitting(false);
      return;
    }
    // The form looks up to its enclosing veil so that the whole dialog fades, not just its fields.
    await fadeAway(form.current?.closest('.qd-veil'));
    // Without a slug in the answer, onCreated is skipped and the dialog still closes.
    if (result.slug) onCreated?.(result.slug);
    onClose();
  };

  return (
    <QuietDialog
      title={t('createWorkspace.title')}
      subtitle={t('createWorkspace.lede')}
      testId="create-workspace"
      onClose={onClose}
      footer={
        <>
          <Button onClick={onClose}>{t('common.cancel')}</Button>
          <Button look="primary" type="submit" form={id} busy={submitting}>
            {t('createWorkspace.submit')}
          </Button>
        </>
      }
    >
      <form id={id} ref={form} className="cw" onSubmit={handleSubmit}>
        <QuietField label={t('createWorkspace.name')} htmlFor={`${id}-name`}>
          <input
            id={`${id}-name`}
            className={quietInputClass}
            data-autofocus=""
            autoComplete="off"
            maxLength={80}
            placeholder={t('createWorkspace.namePlaceholder')}
            value={name}
            onChange={(event) => setName(event.target.value)}
          />
        </QuietField>
        {address !== null && (
          <QuietField label={t('createWorkspace.address')} htmlFor={`${id}-address`}>
            <input
              id={`${id}-address`}
              ref={takeFocus}
              className={quietInputClass}
              autoComplete="off"
              spellCheck={false}
              value={address}
              onChange={(event) => setAddress(event.target.value)}
              onBlur={() => setAddress(addressFrom(address))}
            />
            <small>{t('createWorkspace.addressHint')}</small>
          </QuietField>
        )}
        {about !== null && (
          <QuietField label={t('createWorkspace.aboutLabel')} htmlFor={`${id}-about`}>
            <textarea
              id={`${id}-about`}
              ref={takeFocus}
              className={quietInputClass}
              rows={3}
              placeholder={t('createWorkspace.aboutPlaceholder')}
              disabled={submitting}
              value={about}
              onChange={(event) => setAbout(event.target.value)}
            />
          </QuietField>
        )}
        <div className="cw-more">
          {address === null && (
            <Button onClick={() => setAddress(addressFrom(name))}>{t('createWorkspace.addressChoose')}</Button>
          )}
          {about === null && <Button onClick={() => setAbout('')}>{t('createWorkspace.aboutAdd')}</Button>}
        </div>
        <p className="cw-error" role="alert">
          {error}
        </p>
      </form>
    </QuietDialog>
  );
}

/** "Café Nord!" becomes "cafe-nord". */
function addressFrom(text: string): string {
  // "Café Nord!" is folded to "cafe nord!", then becomes "cafe-nord-", and loses its last hyphen.
  // Trimming must follow the cut, because cutting at 40 can leave a hyphen at the end. One hyphen
  // per side is enough, since each run has already become a single one.
  return fold(text)
    .replace(/[^a-z\d]+/g, '-')
    .slice(0, 40)
    .replace(/^-|-$/g, '');
}

/**
 * Used as a ref, so it runs when the field appears, and with null when it goes. Being one function
 * outside the component, it is not called again on each render; an inline one would pull the focus
 * back at every keystroke.
 */
function takeFocus(field: HTMLElement | null): void {
  field?.focus();
}

async function fadeAway(dialog: Element | null | undefined): Promise<void> {
  // With reduced motion the dialog closes at once.
  if (prefersReducedMotion()) return;
  // The forwards fill keeps the dialog invisible until it is removed; without it, it would flash
  // back. A cancelled animation rejects finished, and the catch lets the closing go on.
  await dialog?.animate({ opacity: 0 }, { duration: LEAVE_MS, fill: 'forwards' }).finished.catch(() => {});
}
