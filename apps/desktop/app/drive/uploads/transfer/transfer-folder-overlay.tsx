// Asks which workspace folders go to: one of the person's own, or another that they name. Where they can't put the
// folders themselves, those are offered to the workspace's owners.
import { Check, Search, Send } from 'lucide-react';
import { type ReactNode, useEffect, useId, useState } from 'react';
import type { DeliveryDestination } from '#shared/service/folder-delivery.ts';
import {
  QuietDialog,
  QuietGhost,
  QuietPrimary,
  quietInputClass,
} from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { createLogger } from '../../../core/log/logger.ts';
import { ApiError } from '../../../core/service/api-client.ts';
import { useProblem } from '../../../core/service/use-problem.ts';
import { session } from '../../../core/session/session.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { isLookupReady, lookupDestination, sendFolderDelivery } from './folder-delivery.ts';
import './transfer.css';

/**
 * The overlay moves nothing itself: for a workspace that the person may write to, it hands a slug
 * to `onConfirm`. It sends a request of its own only for a delivery to a workspace's owners.
 */
export interface TransferFolderOverlayProps {
  mode: 'move' | 'copy';
  /** The first folder, and its name. */
  sourcePath: string;
  name: string;
  /** All of them; empty when it is that one alone. */
  sourcePaths: readonly string[];
  /** The person's other workspaces, as far as they may put things there. */
  workspaces: readonly { slug: string; name: string }[];
  /** The workspace that they have picked already, and the folder in it. */
  destWorkspaceSlug?: string;
  destFolderName?: string;
  /**
   * The caller's own work. It blocks confirming just as a delivery that is being sent from here
   * does.
   */
  isBusy: boolean;
  /**
   * The slug need not be among `workspaces`: it may be one that the lookup found, either as a
   * direct match or after the service answered a delivery with 409.
   */
  onConfirm(workspaceSlug: string): void;
  onClose(): void;
}

/** The choice of a workspace that the person names. No slug looks like it. */
export const OTHER = ':other';
/**
 * A typed text is looked up once it has stood unchanged for this long.
 */
export const LOOKUP_DEBOUNCE_MS = 350;

/**
 * Statuses with a sentence of their own. Any other failure falls back to `transfer.failed`, save
 * 409, which is handled before this table is read.
 */
const REFUSALS: Record<number, string> = {
  429: 'transfer.other.tooMany',
  403: 'transfer.other.noSourceAccess',
};
const log = createLogger('TransferFolder');

export function TransferFolderOverlay(props: TransferFolderOverlayProps): ReactNode {
  const { mode, name, workspaces, destWorkspaceSlug, onConfirm, onClose } = props;
  const { t } = useTranslation();
  // Ties the parts together: the submit button lies in the dialog's footer, outside the form, and
  // reaches it by this id. It also names the radio group and the status line that describes the
  // field.
  const formId = useId();
  // Worked out on the first render only: the workspace picked already if it is in the list, else
  // the first one, else `OTHER`. With no workspaces the field for a name is there at once, without
  // radio buttons.
  const [choice, setChoice] = useState(
    () => (workspaces.find(({ slug }) => slug === destWorkspaceSlug) ?? workspaces[0])?.slug ?? OTHER,
  );
  const [typed, setTyped] = useState('');
  const [isSending, setSending] = useState(false);
  const [problem, setProblem] = useProblem();
  const [sentTo, setSentTo] = useState<string | null>(null);
  // Choosing a listed workspace takes the typed text away from the lookup, which cancels a request
  // still on its way. `typed` itself stays, for when the person comes back to the field.
  const lookup = useLookup(choice === OTHER ? typed : '');

  // Holds at least one path: an empty list with `here/Trips` as the first folder becomes
  // `['here/Trips']`.
  const sourcePaths = props.sourcePaths.length > 0 ? [...props.sourcePaths] : [props.sourcePath];
  const count = sourcePaths.length;
  // The slash belongs to the comparison: `here` is home to `here/Trips`, but not to
  // `hereafter/Trips`.
  const isHome = typeof lookup === 'object' && props.sourcePath.startsWith(`${lookup.slug}/`);
  // Stays null while there is no workspace to go to, and also for the folder's own workspace, so
  // the button is disabled in both cases.
  const found = typeof lookup === 'object' && !isHome ? lookup : null;
  const isBusy = props.isBusy || isSending;
  // Under `OTHER` a found workspace is required. `submit` relies on this, or it would hand the
  // marker `:other` to `onConfirm` as if it were a slug.
  const canConfirm = !isBusy && (choice !== OTHER || found !== null);

  async function submit(): Promise<void> {
    if (!canConfirm) return;
    if (!found) return onConfirm(choice);
    // A direct match needs nobody's consent, so it takes the same way as a listed workspace.
    if (found.match === 'direct') return onConfirm(found.slug);
    // Stands before `setSending`, so the button doesn't stay busy. Guests are held back only here,
    // where a delivery would be sent.
    if (session.get().user?.isGuest) return setProblem(t('account.neededFirst'));
    setSending(true);
    setProblem('');
    try {
      // `mode` travels only with a copy; a move sends just the paths and the workspace's public
      // id.
      await sendFolderDelivery({
        sourcePaths,
        destWorkspaceId: found.publicId,
        ...(mode === 'copy' && { mode }),
      });
      log.info('delivery sent', { count });
      // The next render shows the `Sent` dialog instead of the form. `onConfirm` isn't called, as
      // the caller has nothing to transfer.
      setSentTo(found.name);
    } catch (error) {
      // An error without a status counts as 0, which has no entry in `REFUSALS` and so gets the
      // general sentence.
      const status = error instanceof ApiError ? error.status : 0;
      log.warn('delivery failed', { status });
      // The person has become a member meanwhile.
      if (status === 409) onConfirm(found.slug);
      else setProblem(t(REFUSALS[status] ?? 'transfer.failed'));
    } finally {
      setSending(false);
    }
  }

  // Has to stay below all the hooks: React needs the same ones to run on every render.
  if (sentTo !== null) return <Sent workspace={sentTo} mode={mode} onClose={onClose} />;
  const choose = (slug: string): void => {
    setChoice(slug);
    setProblem('');
  };
  // The shared group name makes the browser treat the radio buttons as one set, apart from those
  // of any other form on the page.
  const option = (slug: string) => ({ group: formId, isChosen: choice === slug, onChoose: () => choose(slug) });
  return (
    <QuietDialog
      title={t(count > 1 ? `transfer.${mode}ManyTitle` : `transfer.${mode}Title`, { name, count })}
      subtitle={t(`transfer.${mode}Lede`)}
      testId="transfer"
      onClose={onClose}
      footer={
        <>
          <QuietGhost onClick={onClose}>{t('common.cancel')}</QuietGhost>
          <QuietPrimary type="submit" form={formId} disabled={!canConfirm} aria-busy={isBusy}>
            {t(
              isBusy
                ? 'transfer.busy'
                : found?.match === 'request'
                  ? 'transfer.other.send'
                  : `transfer.${mode}`,
            )}
          </QuietPrimary>
        </>
      }
    >
      <form
        id={formId}
        onSubmit={(event) => {
          event.preventDefault();
          void submit();
        }}
      >
        {workspaces.length > 0 && (
          <div className="tf-choices" role="radiogroup" aria-label={t('folderPicker.workspace')}>
            {workspaces.map(({ slug, name: label }) => (
              <Choice key={slug} {...option(slug)} tile={<WsTile name={label} />} label={label}>
                {slug === destWorkspaceSlug &&
                  props.destFolderName &&
                  t('transfer.intoFolder', { folder: props.destFolderName })}
              </Choice>
            ))}
            <Choice
              {...option(OTHER)}
              tile={
                <span className="tf-tile" data-quiet="" aria-hidden="true">
                  <Search size={16} />
                </span>
              }
              label={t('transfer.other.choice')}
            />
          </div>
        )}
        {choice === OTHER && (
          <div className="tf-other">
            <input
              className={quietInputClass}
              aria-label={t('transfer.other.field')}
              placeholder={t('transfer.other.field')}
              aria-describedby={`${formId}-found`}
              autoComplete="off"
              spellCheck={false}
              // biome-ignore lint/a11y/noAutofocus: the person has just asked for this field
              autoFocus
              data-autofocus=""
              value={typed}
              onChange={(event) => {
                // Each change makes the former answer count no longer, so the button is disabled
                // until the new text has been found.
                setTyped(event.target.value);
                setProblem('');
              }}
            />
            <div className="tf-found" id={`${formId}-found`} role="status">
              {found && <WsTile name={found.name} />}
              <span className="tf-words">
                {found && <b>{found.name}</b>}
                <small>
                  {t(`transfer.other.${typeof lookup === 'object' ? (found?.match ?? 'home') : lookup}`)}
                </small>
              </span>
            </div>
          </div>
        )}
        {problem && (
          <p className="tf-error" role="alert">
            {problem}
          </p>
        )}
      </form>
    </QuietDialog>
  );
}

export function WsTile({ name, size = 32 }: { name: string; size?: number }): ReactNode {
  // The letter grows with the tile: 32 pixels give 14.08, rounded to 14.
  const box = { width: size, height: size, fontSize: Math.round(size * 0.44) };
  return (
    <span className="tf-tile" style={box} aria-hidden="true">
      {initialOf(name)}
    </span>
  );
}

export function initialOf(name: string): string {
  // Spreading splits by code points, so an emoji made of two UTF-16 units isn't cut in half. A
  // name of nothing but spaces gives `?`.
  return [...name.trim()][0]?.toUpperCase() ?? '?';
}

interface ChoiceProps {
  group: string;
  tile: ReactNode;
  label: string;
  isChosen: boolean;
  onChoose(): void;
  /** A second, quieter line. */
  children?: ReactNode;
}

/**
 * The label wraps the radio button, so a click anywhere on the row chooses it. `isChosen ||
 * undefined` leaves the attribute out altogether; React would write a plain false as the text
 * "false".
 */
function Choice({ group, tile, label, isChosen, onChoose, children }: ChoiceProps): ReactNode {
  return (
    <label className="tf-choice">
      <input
        type="radio"
        name={group}
        checked={isChosen}
        data-autofocus={isChosen || undefined}
        onChange={onChoose}
      />
      {tile}
      <span className="tf-words">
        <b>{label}</b>
        {children && <small>{children}</small>}
      </span>
      <Check size={17} aria-hidden="true" />
    </label>
  );
}

/**
 * `mode` becomes part of a text key, such as `transfer.other.moveSent`, so a new mode needs its
 * own sentence.
 */
function Sent({ workspace, mode, onClose }: { workspace: string; mode: string; onClose(): void }): ReactNode {
  const { t } = useTranslation();
  return (
    <QuietDialog
      title={t('transfer.other.sentTitle', { workspace })}
      testId="transfer-sent"
      onClose={onClose}
      footer={
        <QuietPrimary data-autofocus="" onClick={onClose}>
          {t('common.ok')}
        </QuietPrimary>
      }
    >
      <div className="qd-told">
        <span className="qd-art">
          <Send size={20} aria-hidden="true" />
        </span>
        <p>{t(`transfer.other.${mode}Sent`)}</p>
      </div>
    </QuietDialog>
  );
}

/**
 * An object is a workspace that was found. The words are states, and each is also the end of a
 * text key under `transfer.other`, so renaming one means renaming its text.
 */
type Lookup = DeliveryDestination | 'hint' | 'looking' | 'notFound' | 'lookupFailed';

/** What a typed text finds. An answer counts only for the text that it was asked for. */
function useLookup(typed: string): Lookup {
  // Kept together with the text it answers, and not cleared on typing: the comparison at the end
  // decides whether it still counts.
  const [last, setLast] = useState<{ typed: string; found: Lookup } | null>(null);
  useEffect(() => {
    if (!isLookupReady(typed)) return;
    const stop = new AbortController();
    const timer = setTimeout(async () => {
      // A failure becomes a state instead of an unhandled rejection, and an answer without a
      // workspace becomes `notFound`. An aborted request may end up in the catch too, hence the
      // check that follows.
      const found = await lookupDestination(typed, stop.signal).catch((): Lookup => 'lookupFailed');
      if (!stop.signal.aborted) setLast({ typed, found: found ?? 'notFound' });
    }, LOOKUP_DEBOUNCE_MS);
    // Runs before the next text's effect and on unmount: it stops a timer that hasn't fired yet,
    // or the request that it has started.
    return () => {
      clearTimeout(timer);
      stop.abort();
    };
  }, [typed]);
  if (!isLookupReady(typed)) return 'hint';
  // Compared while rendering, so no old answer shows even briefly: after `joined` was found,
  // typing `nowhere` gives `looking` at once.
  return last?.typed === typed ? last.found : 'looking';
}
