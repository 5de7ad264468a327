// Gives a page to a class: one that the teacher has, or a new one made of a list of names.

import { type ReactNode, useEffect, useId, useState } from 'react';
import type { Assignment, TeacherClass } from '#shared/service/classes.ts';
import { trackFeature } from '../../core/analytics/feature-use.ts';
import { keepUnsentText, unsentText } from '../../core/form/unsent-text.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import {
  QuietDialog,
  QuietField,
  QuietGhost,
  QuietPrimary,
  quietInputClass,
} from '../../core/kit/dialogs/quiet-dialog.tsx';
import { showConfirmOverlay } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { useUnsaved } from '../../core/overlays/use-unsaved.ts';
import { ApiError } from '../../core/service/api-client.ts';
import { ask } from '../../core/service/ask.ts';
import { errText } from '../../core/service/network-error.ts';
import { useIsShown } from '../../core/service/use-is-shown.ts';
import { useProblem } from '../../core/service/use-problem.ts';
import type { GiveToClassRequest } from '../../core/window-events.ts';
import { formatNumber } from '../../core/words/figures.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { RosterEditor } from './roster-editor.tsx';
import { parseRosterPaste, ROSTER_LIMITS, sharedNames, typedSince } from './roster-paste.ts';
import './give-sheet.css';

/**
 * Lets the teacher pick a class or type a new one, then turns that choice into an assignment
 * through a chain of requests. useClasses loads the list, the sheet keeps the typed text apart
 * from it, and submit first sends the names typed for existing classes, then checks that the page
 * is saved, finds its id, makes the class if it is new and asks for the assignment. Each finished
 * step is taken out of the typed text, so another try doesn't repeat it. If the sheet was closed
 * before a failure, the rest is kept for the next one.
 */
export interface GiveToClassHost {
  /** The service's id of the page at a drive path, or of a folder's first page; null when it knows none. */
  pageIdOf(filePath: string): Promise<string | null>;
  /** What was typed last is in the page's file. */
  isSaved(filePath?: string): Promise<boolean>;
}

export interface GiveToClassSheetProps {
  request: GiveToClassRequest;
  host: GiveToClassHost;
  /**
   * Called with the service's reply as the last step of a submit; the parent then puts the
   * projector in place of the sheet.
   */
  onAssigned(assignment: Assignment): void;
  onClose(): void;
}

/**
 * Stands where a class id would, for the class that is yet to be made, so one state can hold
 * either choice.
 */
const NEW = '';
const log = createLogger('GiveToClass');

export function GiveToClassSheet({ request, host, onAssigned, onClose }: GiveToClassSheetProps): ReactNode {
  const { t, locale } = useTranslation();
  const { classes, setClasses, hasFailed, retry } = useClasses();
  const [chosen, setChosen] = useState<string | null>(null);
  // The id of the class whose names are open for editing: one at a time, or null.
  const [editing, setEditing] = useState<string | null>(null);
  /** Names that are typed for classes and not in them yet, by the class. */
  const [first] = useState(returnedNames);
  const [added, setAdded] = useState(first.added);
  const [name, setName] = useState(first.name);
  const [pasted, setPasted] = useState(first.pasted);
  // Runs after the states above have taken the kept text, so that the next sheet doesn't bring the
  // same names back.
  useEffect(() => keepUnsentText(RETURNED, ''), []);
  const [isBusy, setBusy] = useState(false);
  const [problem, setProblem] = useProblem(request.title ?? undefined);
  const isShown = useIsShown();
  // The submit button sits in the dialog's footer, outside the form, and is tied to it by this id.
  // The ids of the fields are built from it, too.
  const formId = useId();
  const names = parseRosterPaste(pasted);
  const shared = sharedNames(names);
  // Without a choice the first class counts as picked: with classes A and B that is A, and once A
  // is deleted it is B. While the list is loading this falls to NEW, which is why canSubmit also
  // asks for classes to be there.
  const picked = chosen ?? classes?.[0]?.id ?? NEW;
  const pickedClass = classes?.find(({ id }) => id === picked);
  // An existing class needs at least one member or one name typed for it: no members and one typed
  // name will do, as submit adds that name first. A new class needs the loaded list, a name, at
  // least one student and no shared names.
  const canSubmit =
    !isBusy &&
    (pickedClass
      ? pickedClass.members.length > 0 || parseRosterPaste(added[picked]).length > 0
      : classes !== null && name.trim() !== '' && names.length > 0 && shared.length === 0);
  const countOf = (count: number) =>
    t(`giveClass.sheet.count_${count === 1 ? 'one' : 'other'}`, { count: formatNumber(count, locale) });

  const isTyped = [name, pasted, ...Object.values(added)].some((text) => text.trim() !== '');
  // Nothing is asked while a submit runs. If that fails after the sheet was closed, the catch in
  // submit keeps the text instead.
  const leaveFor = useUnsaved(isTyped && !isBusy, () =>
    showConfirmOverlay(t('giveClass.sheet.dropBody'), {
      title: t('giveClass.sheet.dropTitle'),
      confirmLabel: t('giveClass.sheet.drop'),
      danger: true,
    }),
  );
  const leave = () => void leaveFor(onClose);

  const submit = async (): Promise<void> => {
    // canSubmit includes isBusy, so a submit that comes while another is running ends here.
    if (!canSubmit) return;
    // Looks through all classes, not just the picked one, because the names typed for each of them
    // are sent below. It comes before the first request, so that nothing has been sent when the
    // editor opens.
    const doubled = classes?.find(({ id, members }) => {
      const inClass = members.map((member) => member.name);
      return sharedNames(parseRosterPaste(added[id]), inClass).length > 0;
    });
    // It says there which names these are.
    if (doubled) return setEditing(doubled.id);
    setBusy(true);
    setProblem('');
    // The state values in this function stay those of the render that it started from, so what is
    // still unsent is tracked here. If names were typed for A and B and B fails, A is blank in it
    // and B still has its text.
    let unsent: TypedNames = { name, pasted, added };
    try {
      // One class after another: the first failure ends the loop and skips everything after it,
      // the assignment included.
      for (const { id } of classes ?? []) {
        await addNames(id);
        unsent = { ...unsent, added: { ...unsent.added, [id]: '' } };
      }
      // Checked before a class is made or the page is assigned, so a page that isn't saved leads
      // to neither. NotSaved gets a message of its own.
      if (!(await host.isSaved(request.filePath))) throw new NotSaved();
      // The id in the request wins. Otherwise the host looks it up by path, and its null becomes
      // the general error message.
      const pageId = request.pageId ?? (await host.pageIdOf(request.filePath ?? ''));
      if (!pageId) throw new Error('the page is not known');
      let classId = picked;
      if (picked === NEW) {
        const made = await ask('POST /classes', {}, { body: { pageId, name: name.trim(), names } });
        trackFeature('assignment.class_created', { n: names.length });
        classId = made.id;
        unsent = { ...unsent, name: '', pasted: '' };
        // Whatever fails from here on, the class is there: another try takes it.
        setClasses((all) => [made, ...(all ?? []).filter(({ id }) => id !== made.id)]);
        setChosen(made.id);
        // The fields can change while the request runs. The name is cleared only if it is still
        // the one that was sent, and the names go by the text as it is now, not as it was at the
        // start.
        setName((now) => (now === name ? '' : now));
        setPasted((now) => typedSince(now, names));
      }
      const wish = { classId, pageId, title: request.title, publishIfNeeded: true };
      onAssigned(await ask('POST /assignments', {}, { body: wish }));
    } catch (error) {
      // 0 stands for a failure that brought no status from the service, such as NotSaved.
      const status = error instanceof ApiError ? error.status : 0;
      log.warn('[give-class] failed', { status, reason: errText(error, 'no reason given').slice(0, 100) });
      setProblem(t(errorKeyOf(error)));
      // Whoever has closed the sheet finds them there when it opens again.
      if (!isShown()) keepUnsentText(RETURNED, JSON.stringify(unsent));
    }
    // Reached after success and failure alike, since the catch doesn't throw again.
    setBusy(false);
  };
  // Null takes the class out of the list, anything else is merged into it: for flatMap an empty
  // array adds no entry, and a single object adds one. It works from the latest list, so changes
  // made during a request aren't lost.
  const change = (id: string, changed: Partial<TeacherClass> | null): void =>
    setClasses((all) =>
      (all ?? []).flatMap((one) => (one.id !== id ? one : changed === null ? [] : { ...one, ...changed })),
    );
  const type = (id: string, text: string): void => setAdded((now) => ({ ...now, [id]: text }));
  /** Whoever types names and gives the page at once means these, too. */
  async function addNames(id: string): Promise<void> {
    // Read from the render in which submit began. Names typed after that aren't in this request,
    // and typedSince gets the current text so that they can stay in the field.
    const more = parseRosterPaste(added[id]);
    if (more.length === 0) return;
    const { members } = await ask('POST /classes/:class/members', { class: id }, { body: { names: more } });
    setAdded((now) => ({ ...now, [id]: typedSince(now[id] ?? '', more) }));
    // The members in the reply replace the list in the state, they aren't added to it.
    change(id, { members });
  }

  return (
    <QuietDialog
      title={t('giveClass.sheet.title')}
      subtitle={request.title ? <b dir="auto">{request.title}</b> : undefined}
      width={520}
      testId="give-to-class"
      onClose={leave}
      footer={
        <>
          <QuietGhost onClick={leave}>{t('common.cancel')}</QuietGhost>
          <QuietPrimary type="submit" form={formId} disabled={!canSubmit} aria-busy={isBusy || undefined}>
            {t('giveClass.sheet.submit')}
          </QuietPrimary>
        </>
      }
    >
      <form
        id={formId}
        className="gs"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load a page.
          event.preventDefault();
          void submit();
        }}
      >
        <p className="gs-lede">{t('giveClass.sheet.lede')}</p>
        {!classes && !hasFailed && (
          <p role="status">
            <span className="ds-spinner" aria-hidden="true" />
            <span className="ds-hidden-text">{t('common.loading')}</span>
          </p>
        )}
        {hasFailed && (
          <p className="gs-failed" role="alert">
            {t('giveClass.sheet.classesFailed')} <Button onClick={retry}>{t('common.retry')}</Button>
          </p>
        )}
        {classes && classes.length > 0 && (
          <fieldset className="gs-classes">
            <legend>{t('giveClass.sheet.classes')}</legend>
            <div>
              {classes.map((one) => (
                <div key={one.id} className="gs-class">
                  <label>
                    <input
                      type="radio"
                      name="class"
                      checked={picked === one.id}
                      onChange={() => setChosen(one.id)}
                    />
                    <b dir="auto">{one.name}</b>
                    <span>{countOf(one.members.length)}</span>
                  </label>
                  <Button
                    aria-expanded={editing === one.id}
                    onClick={() => setEditing(editing === one.id ? null : one.id)}
                  >
                    {t('giveClass.sheet.editNames')}
                  </Button>
                  {editing === one.id && (
                    <RosterEditor
                      of={one}
                      typed={added[one.id] ?? ''}
                      onTyped={(text) => type(one.id, text)}
                      onChanged={(members) => change(one.id, { members })}
                      onDeleted={() => {
                        change(one.id, null);
                        // isTyped looks at the text of all classes. Left in place, the names for
                        // the deleted class would still make the sheet ask before it closes.
                        type(one.id, '');
                        // Back to the default, which is the first class that remains. If the class
                        // was picked only by default, chosen is null already and picked moves on
                        // by itself.
                        if (chosen === one.id) setChosen(null);
                        setEditing(null);
                      }}
                    />
                  )}
                </div>
              ))}
              <div className="gs-class">
                <label>
                  <input type="radio" name="class" checked={picked === NEW} onChange={() => setChosen(NEW)} />
                  <b>{t('giveClass.sheet.newClass')}</b>
                </label>
              </div>
            </div>
          </fieldset>
        )}
        {classes && picked === NEW && (
          <div>
            <QuietField label={t('giveClass.sheet.name')} htmlFor={`${formId}-name`}>
              <input
                id={`${formId}-name`}
                className={quietInputClass}
                data-autofocus=""
                dir="auto"
                maxLength={ROSTER_LIMITS.maxNameLength}
                placeholder={t('giveClass.sheet.nameHint')}
                value={name}
                onChange={({ target }) => setName(target.value)}
              />
            </QuietField>
            <QuietField label={t('giveClass.sheet.names')} htmlFor={`${formId}-names`}>
              <textarea
                id={`${formId}-names`}
                className={quietInputClass}
                rows={6}
                dir="auto"
                aria-describedby={`${formId}-count`}
                placeholder={t('giveClass.sheet.namesHint')}
                value={pasted}
                onChange={({ target }) => setPasted(target.value)}
              />
            </QuietField>
            <p id={`${formId}-count`} className="gs-count">
              {names.length > 0 ? countOf(names.length) : t('giveClass.sheet.paste')}
            </p>
            {shared.length > 0 && (
              <p className="gs-failed" role="alert">
                {t('giveClass.sheet.sameNames', { names: shared.join(', ') })}
              </p>
            )}
          </div>
        )}
        {problem && (
          <p className="gs-failed" role="alert">
            {problem}
          </p>
        )}
      </form>
    </QuietDialog>
  );
}

interface TypedNames {
  name: string;
  pasted: string;
  /**
   * By class id. A class without an entry has nothing typed for it.
   */
  added: Readonly<Record<string, string>>;
}

const RETURNED = 'classNames';

/** What was typed for classes in a sheet that was closed before that failed. */
function returnedNames(): TypedNames {
  const none = { name: '', pasted: '', added: {} };
  try {
    // Spread over the defaults, so a field that the kept text lacks is still there: with only a
    // name kept, pasted is blank and added has no entries. Text that can't be parsed counts as
    // nothing kept.
    return { ...none, ...JSON.parse(unsentText(RETURNED) || '{}') };
  } catch {
    return none;
  }
}

/**
 * A type of its own, so that errorKeyOf can tell it from other errors.
 */
class NotSaved extends Error {}

/**
 * Only a 403 is told apart by its reason: with GuestSignupRequired it asks for an account, with
 * another reason or none it says there is no access. A 500 or a lost connection gets the general
 * message.
 */
function errorKeyOf(error: unknown): string {
  if (error instanceof NotSaved) return 'giveClass.sheet.notSaved';
  if (!(error instanceof ApiError) || error.status !== 403) return 'giveClass.sheet.errorGeneric';
  const reason = (error.data as { error?: unknown } | null)?.error;
  return reason === 'GuestSignupRequired' ? 'giveClass.sheet.needsAccount' : 'giveClass.sheet.noAccess';
}

/**
 * The list is null until it has been read and stays null after a failed first read, which keeps
 * the sheet from being submitted. Calling retry raises attempt, and that runs the effect again.
 */
function useClasses() {
  const [classes, setClasses] = useState<readonly TeacherClass[] | null>(null);
  const [attempt, setAttempt] = useState(0);
  const [hasFailed, setFailed] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt reads once.
  useEffect(() => {
    // Set to false on unmount and before the next attempt, so that a late reply from an earlier
    // read changes nothing.
    let isWanted = true;
    setFailed(false);
    ask('GET /classes', {}).then(
      (read) => isWanted && setClasses(read),
      () => isWanted && setFailed(true),
    );
    return () => {
      isWanted = false;
    };
  }, [attempt]);
  return { classes, setClasses, hasFailed, retry: () => setAttempt(attempt + 1) };
}
