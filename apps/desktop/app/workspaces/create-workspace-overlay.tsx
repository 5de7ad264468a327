// Asks for the name of a new workspace. Its address follows from the name, and a few words about it are there for those
// who want them. The workspace then shows for a moment, and flies to where it is from now on.
import { Plus } from 'lucide-react';
import { type FormEvent, type ReactNode, useId, useRef, useState } from 'react';
import { Button } from '../core/kit/controls/button.tsx';
import { Chip } from '../core/kit/controls/chip.tsx';
import { QuietDialog, QuietField, quietInputClass } from '../core/kit/dialogs/quiet-dialog.tsx';
import { prefersReducedMotion } from '../core/kit/movement/reduced-motion.ts';
import { createLogger } from '../core/log/logger.ts';
import { useTranslation } from '../core/words/provider.tsx';
import { allWorkspaces } from '../core/workspace/active-workspace.ts';
import { workspaceAvatarColor } from '../core/workspace/workspace-colour.ts';
import { workspaceInitials } from '../core/workspace/workspace-name.ts';
import { flyToSwitcher } from './flight.ts';
import { useWorkspaceAddress, type WorkspaceAddress } from './workspace-address.ts';
import './create-workspace-overlay.css';
import { pause } from '../core/pause.ts';
import { useProblem } from '../core/service/use-problem.ts';

/**
 * Told apart by the `error` key. A success may lack a slug; then nothing is shaped or shown,
 * `onCreated` is not called, and the overlay just closes.
 */
export type CreateWorkspaceResult = { error: string } | { slug?: string };

/**
 * The calls come in a fixed order: `onCreate`, `onPersonalize` if there are a slug and some words,
 * `onCreated` if there is a slug, then `onClose`. After a failed `onCreate` none of the others
 * follows, and the form stays open.
 */
export interface CreateWorkspaceOverlayProps {
  /** Without a slug, the service chooses the address. It answers a failure, and never throws one. */
  onCreate(name: string, slug?: string, about?: string): Promise<CreateWorkspaceResult>;
  /** Lets the service shape the new workspace from the words about it. */
  onPersonalize(slug: string, about: string): Promise<unknown>;
  /** Before the dialog closes. */
  onCreated?(slug: string): void;
  onClose(): void;
  /** It lies inside another surface, in place of a dialog of its own. */
  embedded?: boolean;
}

/** For so long at least, the new workspace shows before it flies away. */
export const DONE_HOLD_MS = 650;
/**
 * Enforced by the input's `maxLength`, so it counts the text as typed, before the spaces around it
 * are trimmed.
 */
const NAME_MAX = 80;

const log = createLogger('CreateWorkspace');

/**
 * Shows the form until `done` is set, then the finished workspace in its place. Both are drawn by
 * this one component, so `create` keeps running across the change.
 */
export function CreateWorkspaceOverlay(props: CreateWorkspaceOverlayProps): ReactNode {
  const { onCreate, onPersonalize, onCreated, onClose, embedded = false } = props;
  const { t } = useTranslation();
  const id = useId();
  const [name, setName] = useState('');
  const address = useWorkspaceAddress(name);
  const [about, setAbout] = useState('');
  const [isAboutOpen, setAboutOpen] = useState(false);
  const [error, setError] = useProblem();
  const [submitting, setSubmitting] = useState(false);
  // A ref changes at once, while `submitting` waits for the next render. This one stops a second
  // submit in between; the state only drives how the controls look and behave.
  const isSent = useRef(false);
  const [done, setDone] = useState<DoneWorkspace | null>(null);
  const [isLeaving, setLeaving] = useState(false);
  // Filled by `DoneView` once it is drawn, and read when the flight starts.
  const disc = useRef<HTMLSpanElement>(null);

  const create = async (): Promise<void> => {
    // Both are fixed for the whole run. Words that are only spaces become an empty string, which
    // is sent as `undefined` and asks for no shaping.
    const [title, words] = [name.trim(), about.trim()];
    const made = await onCreate(title, address.slugForCreate, words || undefined);
    if ('error' in made) {
      // The taken address is recognised by the wording of the message. A failure worded otherwise
      // is shown as it came.
      const isTaken = /not available/i.test(made.error);
      // While the address still follows from the name there is no field to correct it in, so one
      // is opened. An address that was typed already has its field and is left alone.
      if (isTaken && address.typed === null) address.edit();
      return setError(isTaken ? t('createWorkspace.addressTakenNow') : made.error);
    }
    const { slug } = made;
    // Started without waiting, so that the finished view can show while the service works.
    // `personalize` catches a failure, so this promise does not reject.
    const personalized = slug && words ? personalize(() => onPersonalize(slug, words)) : undefined;
    // Embedded, or with reduced motion, there is neither a finished view nor a flight: the form
    // stays busy until the shaping has ended.
    if (slug && !embedded && !prefersReducedMotion()) {
      setDone({ name: title, slug, isBeingShaped: words !== '' });
      // Waits for the longer of the two. Shaping of 2 seconds holds the view for 2 seconds, and
      // shaping of 100 ms still leaves it for 650.
      await Promise.all([personalized, pause(DONE_HOLD_MS)]);
      setLeaving(true);
      // Gives the leaving state a frame to reach the page before the flight starts from the disc.
      await new Promise(requestAnimationFrame);
      await flyToSwitcher(disc.current);
    } else await personalized;
    // Runs on each successful path that has a slug, with or without the flight, and before the
    // overlay closes.
    if (slug) onCreated?.(slug);
    onClose();
  };
  const handleSubmit = async (event: FormEvent): Promise<void> => {
    event.preventDefault();
    if (isSent.current) return;
    // Stands before the lock is set, so a refused name leaves the form ready for the next try. A
    // name of spaces counts as empty.
    if (!name.trim()) return setError(t('createWorkspace.errNameRequired'));
    isSent.current = true;
    setSubmitting(true);
    setError('');
    try {
      await create();
    } finally {
      // Released on every way out. `create` returns normally after a refused creation, and the
      // person has to be able to submit again.
      isSent.current = false;
      setSubmitting(false);
    }
  };

  // Not dismissible, so the person cannot close it while the shaping and the flight go on;
  // `create` closes it at the end.
  if (done) {
    return (
      <QuietDialog
        title={t('createWorkspace.done')}
        testId="create-workspace"
        dismissible={false}
        onClose={onClose}
      >
        <DoneView {...done} discRef={disc} isLeaving={isLeaving} />
      </QuietDialog>
    );
  }

  const form = (
    <form id={id} className="cwx" onSubmit={handleSubmit}>
      <QuietField label={t('createWorkspace.name')} htmlFor={`${id}-name`}>
        <input
          id={`${id}-name`}
          className={quietInputClass}
          data-autofocus=""
          dir="auto"
          autoComplete="off"
          maxLength={NAME_MAX}
          placeholder={t('createWorkspace.namePlaceholder')}
          readOnly={submitting}
          value={name}
          onChange={(event) => {
            setName(event.target.value);
            // An error belongs to the name that was sent, so it goes with the first change.
            setError('');
          }}
        />
      </QuietField>
      <AddressBlock id={`${id}-address`} {...address} isBusy={submitting} />
      {isAboutOpen || about ? (
        <QuietField label={t('createWorkspace.aboutLabel')} htmlFor={`${id}-about`}>
          <textarea
            id={`${id}-about`}
            ref={takeFocus}
            className={quietInputClass}
            dir="auto"
            rows={3}
            aria-describedby={`${id}-hint`}
            placeholder={t('createWorkspace.aboutPlaceholder')}
            disabled={submitting}
            value={about}
            onChange={(event) => setAbout(event.target.value)}
          />
          <small id={`${id}-hint`}>{t('createWorkspace.aboutHint')}</small>
        </QuietField>
      ) : (
        <Button className="cwx-add" disabled={submitting} onClick={() => setAboutOpen(true)}>
          <Plus size={14} aria-hidden="true" />
          <span>
            {t('createWorkspace.aboutAdd')} <small>· {t('createWorkspace.aboutOptional')}</small>
          </span>
        </Button>
      )}
      <p className="cwx-error" role="alert">
        {error}
      </p>
    </form>
  );
  // These stand outside the form element in both layouts. `form={id}` is what ties the submit
  // button to it, so the id here and on the form must stay the same.
  const buttons = (
    <>
      <Button onClick={onClose}>{t('common.cancel')}</Button>
      <Button look="primary" type="submit" form={id} busy={submitting}>
        {t('createWorkspace.submit')}
      </Button>
    </>
  );
  if (embedded) {
    return (
      <section aria-label={t('createWorkspace.title')} data-testid="create-workspace">
        {form}
        <div className="cwx-buttons">{buttons}</div>
      </section>
    );
  }
  return (
    <QuietDialog
      title={t('createWorkspace.title')}
      subtitle={t('createWorkspace.lede')}
      testId="create-workspace"
      onClose={onClose}
      footer={buttons}
    >
      {form}
    </QuietDialog>
  );
}

/**
 * Has two states, told apart by `typed`. Null means that the address follows from the name and is
 * shown as text with a button; a string means that the person edits it in a field.
 */
function AddressBlock(props: WorkspaceAddress & { id: string; isBusy: boolean }): ReactNode {
  const { id, address, typed, type, edit, check, isBusy } = props;
  const { t } = useTranslation();
  // Compared with null and not by truthiness: a field that was emptied holds an empty string and
  // must remain a field.
  if (typed === null) {
    return (
      <div className="cwx-address">
        <GlobeGlyph />
        {address ? <span dir="ltr">{address}</span> : <span>{t('createWorkspace.addressFollows')}</span>}
        <Button disabled={isBusy} aria-label={t('createWorkspace.addressChoose')} onClick={edit}>
          {t('createWorkspace.addressChange')}
        </Button>
      </div>
    );
  }
  // In both states the field is marked as invalid, and a reason that comes with the check takes
  // the place of the general text.
  const isRefused = check.state === 'invalid' || check.state === 'unavailable';
  // Indexed directly by `check.state`, so each state needs an entry here.
  const news = {
    idle: 'createWorkspace.addressHint',
    checking: 'wss.general.checking',
    available: 'wss.general.available',
    unavailable: 'wss.general.taken',
    invalid: 'wss.general.taken',
  };
  // Leaving the field replaces the raw text with `address`, the value that the hook holds beside
  // it. Suggestions go through the same `type` as the keyboard, so a chosen one is handled like
  // typed text.
  return (
    <QuietField label={t('createWorkspace.address')} htmlFor={id}>
      <input
        id={id}
        ref={takeFocus}
        className={quietInputClass}
        dir="ltr"
        autoComplete="off"
        autoCapitalize="none"
        spellCheck={false}
        aria-invalid={isRefused}
        aria-describedby={`${id}-check`}
        readOnly={isBusy}
        value={typed}
        onChange={(event) => type(event.target.value)}
        onBlur={() => type(address)}
      />
      <small id={`${id}-check`} role="status" data-refused={isRefused || undefined}>
        {(isRefused && check.reason) || t(news[check.state])}
      </small>
      {check.suggestions.length > 0 && (
        <div className="cwx-free">
          {check.suggestions.map((free) => (
            <Chip key={free} small onClick={() => type(free)}>
              {free}
            </Chip>
          ))}
        </div>
      )}
    </QuietField>
  );
}

interface DoneWorkspace {
  name: string;
  slug: string;
  /** The service is at work on it. */
  isBeingShaped: boolean;
}

/**
 * The name is there twice: whole for screen readers, and in single characters, hidden from them,
 * for the eye. `data-leaving` is left out altogether until the flight, since a `false` would still
 * be written as an attribute.
 */
function DoneView(
  props: DoneWorkspace & { discRef: React.RefObject<HTMLSpanElement | null>; isLeaving: boolean },
): ReactNode {
  const { name, slug, isBeingShaped, discRef, isLeaving } = props;
  const { t } = useTranslation();
  // The new workspace may not be in the list yet. The colour is then worked out from the name
  // alone.
  const listed = allWorkspaces.get().find((workspace) => workspace.slug === slug);
  return (
    <div className="cwx-done" data-leaving={isLeaving || undefined}>
      <span
        ref={discRef}
        className="cwx-disc"
        aria-hidden="true"
        style={{ backgroundColor: workspaceAvatarColor(listed ?? { name }) }}
      >
        {workspaceInitials(name)}
      </span>
      <strong className="cwx-name" dir="auto">
        <span className="ds-hidden-text">{name}</span>
        <span aria-hidden="true">
          <TypedChars text={name} />
        </span>
      </strong>
      {isBeingShaped && <p>{t('createWorkspace.shaping')}</p>}
    </div>
  );
}

/** Each character stands by itself, so that the name can appear as if it were typed. */
export function TypedChars({ text }: { text: string }): ReactNode {
  // Spreading splits by code points, so an emoji made of two UTF-16 units is not torn apart.
  // Characters start 22 ms after one another, the third at 44 ms. From the twentieth on, all start
  // at 400 ms, so a long name does not take longer to begin.
  return [...text].map((character, place) => (
    <span key={place} className="cwx-ch" style={{ animationDelay: `${Math.min(place * 22, 400)}ms` }}>
      {character}
    </span>
  ));
}

export function GlobeGlyph(): ReactNode {
  return (
    <svg width="14" height="14" viewBox="0 0 14 14" fill="none" stroke="currentColor" aria-hidden="true">
      <circle cx="7" cy="7" r="5.5" />
      <path d="M1.5 7h11M7 1.5c3.6 3.2 3.6 7.8 0 11M7 1.5c-3.6 3.2-3.6 7.8 0 11" />
    </svg>
  );
}

/** The workspace is made, whatever becomes of this. */
async function personalize(ask: () => Promise<unknown>): Promise<void> {
  // A rejection that got out would end `create` before `onCreated` and `onClose`, although the
  // workspace exists. So it is only logged.
  try {
    await ask();
  } catch (error) {
    log.warn('[ws-create] personalize failed', error);
  }
}

/**
 * Used as a ref, so a field takes the focus as it appears. It stands outside the components to
 * remain the same function: React calls a new ref function again after each render, which would
 * pull the focus back at every keystroke. On removal it is called with null.
 */
function takeFocus(field: HTMLElement | null): void {
  field?.focus();
}
