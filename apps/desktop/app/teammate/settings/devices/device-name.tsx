// What this device is called among the person's others.
import { type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { createLogger } from '../../../core/log/logger.ts';
import type { TeammateModel } from '../../model/use-teammate.ts';
import type { StepContext } from '../stack/step-context.ts';
import { failure } from '../teams/failure.ts';

/**
 * Holds the name of this device while it is being edited, and draws the form that changes it. The
 * first hook keeps the typed text, the last saved name and the phase of the save; the form feeds
 * it each keystroke, calls its save on submit and tells its parent whether a new name was stored.
 * The second hook belongs to the parent: it swaps button and form and moves the focus back.
 */
const NAME_MAX = TEAMMATE_LIMITS.deviceNameMax;

export interface DeviceNameKeeper {
  /** What the field holds. */
  name: string;
  edit(text: string): void;
  save(): Promise<'saved' | 'unchanged' | 'failed'>;
  saving: 'idle' | 'saving' | 'saved';
}

/** After a save that fails, the field holds the name as it was. */
export function useDeviceName({ state, actions }: TeammateModel, onError: () => void): DeviceNameKeeper {
  // The name in the settings wins over the one in the device's own record; with neither, the field
  // starts empty.
  const first = state.settings.deviceName ?? state.device?.name ?? '';
  const [name, setName] = useState(first);
  const [savedName, setSavedName] = useState(first);
  const [saving, setSaving] = useState<DeviceNameKeeper['saving']>('idle');
  // A ref, because the state read inside a running handler is that of its render: two submits
  // before the next render would both find 'idle' and both write.
  const isSaving = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another name of the device's is taken over.
  useEffect(() => {
    // A name that arrives while a save is running must not overwrite the text that is being saved.
    if (saving !== 'idle') return;
    setName(first);
    setSavedName(first);
  }, [first]);

  return {
    name,
    saving,
    edit(text) {
      setName(text);
      // The first keystroke after a save takes the 'saved' mark away, as the text may differ from
      // what was stored.
      if (saving === 'saved') setSaving('idle');
    },
    async save() {
      // Spreading cuts by code point, so an emoji at the limit is kept or dropped whole: with a
      // limit of 3, "ab😀c" becomes "ab😀", not half a surrogate pair.
      const next = [...name.trim()].slice(0, NAME_MAX).join('');
      if (!next) setName(savedName);
      // Blank text has just been replaced by the saved name, and nothing is sent for it.
      if (!next || next === savedName || isSaving.current) return 'unchanged';
      isSaving.current = true;
      setSaving('saving');
      try {
        await actions.setSettings({ deviceName: next });
        setSavedName(next);
        setName(next);
        setSaving('saved');
        return 'saved';
      } catch (error) {
        log.warn('[teammate-settings] rename failed', { status: failure(error).status });
        setName(savedName);
        setSaving('idle');
        onError();
        return 'failed';
      } finally {
        isSaving.current = false;
      }
    },
  };
}

/** The form stands in the place of the button that opens it, and gives the keyboard back to it. */
export function useRenaming() {
  const [isNaming, setNaming] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  const wasNaming = useRef(false);
  useEffect(() => {
    // Only the change from open to closed moves the focus, so the first render doesn't steal it.
    // The button is mounted again by the time the effect runs.
    if (wasNaming.current && !isNaming) button.current?.focus();
    wasNaming.current = isNaming;
  }, [isNaming]);
  return { isNaming, button, start: () => setNaming(true), end: () => setNaming(false) };
}

export interface RenameHereProps {
  ctx: StepContext;
  /** Whether there is a new name. */
  onDone(renamed: boolean): void;
}

export function RenameHere({ ctx: { t, tm, sa, say }, onDone }: RenameHereProps): ReactNode {
  const keeper = useDeviceName(tm, () => say(t('teammate.settings.saveFailed')));
  const { name, saving, edit, save } = keeper;
  const isSaving = saving === 'saving';
  const field = useRef<HTMLInputElement>(null);
  const [id, helpId] = [useId(), useId()];
  useEffect(() => field.current?.focus(), []);
  const submit = async (): Promise<void> => {
    const typed = name;
    const outcome = await save();
    if (outcome === 'failed') {
      // The hook has put the old name back by now; the form restores what was typed, so that the
      // person can try again.
      edit(typed);
      return field.current?.focus();
    }
    // Not awaited: the form closes without waiting for the list.
    void sa.loadDevices();
    onDone(outcome === 'saved');
  };
  return (
    <form
      className="td-rename"
      onSubmit={(event) => {
        event.preventDefault();
        void submit();
      }}
    >
      <label htmlFor={id}>{t('teammateStandalone.you.computerName')}</label>
      <div>
        <input
          ref={field}
          id={id}
          className="ds-field"
          dir="auto"
          maxLength={NAME_MAX}
          readOnly={isSaving}
          aria-describedby={helpId}
          value={name}
          onChange={({ target }) => edit(target.value)}
        />
        <Button look="outline" type="submit" disabled={isSaving}>
          {t('teammateStandalone.common.save')}
        </Button>
      </div>
      <small id={helpId}>{t('teammate.settings.deviceHelp')}</small>
    </form>
  );
}

const log = createLogger('teammate');
