// The person's account as the settings show it: loaded once, edited here, and sent with one save.
import { useEffect, useRef, useState } from 'react';
import type { AccountProfile, TextSize } from '#shared/service/account.ts';
import { validateDisplayName } from '#shared/text/display-name.ts';
import { announceDisplayName, announceSlugRenames } from '../../core/account/announcements.ts';
import { personalHandleOf } from '../../core/account/handle.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ApiError } from '../../core/service/api-client.ts';
import { ask } from '../../core/service/ask.ts';
import { COUNTRY_KEY } from '../../core/session/kept-of-person.ts';
import { AUTH_CHANGED_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { nameProblemText } from '../profile/name-check.ts';
import { editsOf, isProfileDirty, type ProfileEdits, profileChanges } from './profile-changes.ts';
import type { AccountSettingsHost } from './settings-host.ts';

/**
 * `profile` is the account as last loaded or saved, `edits` is what stands in the fields, and
 * `hasUnsaved` comes from comparing the two. `profile` is null until a load succeeds, and stays so
 * without an account.
 */
export interface ProfileState {
  profile: Partial<AccountProfile> | null;
  edits: ProfileEdits;
  /** The address of the person's own workspace. */
  handle: string | null;
  loading: boolean;
  saving: boolean;
  /** Something typed or chosen here is not in the account yet. */
  hasUnsaved: boolean;
  message: { text: string; isProblem: boolean } | null;
  edit(changes: Partial<ProfileEdits>): void;
  save(): Promise<void>;
}

const MESSAGE_MS = 2000;
const OPTIONS = { credentials: 'include', silent: true } as const;
const log = createLogger('settings');

export function useProfile(hasAccount: boolean, textSize: TextSize, host: AccountSettingsHost): ProfileState {
  const { t, locale } = useTranslation();
  const [profile, setProfile] = useState<Partial<AccountProfile> | null>(null);
  const [edits, setEdits] = useState(() => editsOf({}));
  const [handle, setHandle] = useState<string | null>(null);
  // Without an account the effect returns before any request, and nothing would set this back to
  // false, so it starts as false there.
  const [loading, setLoading] = useState(hasAccount);
  const [saving, setSaving] = useState(false);
  const [message, setMessage] = useState<ProfileState['message']>(null);
  const timer = useRef(0);
  // Lets a load that fails late speak the language of the moment. With `t` among the dependencies
  // of the effect, a new `t` would load the account again and overwrite what was typed.
  const words = useRef(t);
  words.current = t;

  useEffect(() => {
    if (!hasAccount) return;
    let isShown = true;
    // Asked for before the account and not awaited yet, so both requests run side by side. A
    // failure becomes an empty list, so the profile still shows.
    const workspaces = ask('GET /workspaces', {}, OPTIONS).catch(() => []);
    ask('GET /auth/me', {}, OPTIONS)
      .then(async (loaded) => {
        const list = await workspaces;
        // After a cleanup, the answer must not replace the profile or the edits any more.
        if (!isShown) return;
        setProfile(loaded);
        setEdits(editsOf(loaded));
        setHandle(personalHandleOf(list));
      })
      .catch((error) => {
        log.warn('[settings] initial load failed', error);
        showToast(words.current('settings.loadFailed'), { kind: 'error', code: 'settings_save_failed' });
      })
      .finally(() => setLoading(false));
    return () => {
      isShown = false;
      clearTimeout(timer.current);
    };
  }, [hasAccount]);

  // Returns quietly when nothing changed or the name isn't valid; a failed request throws, and
  // `save` turns that into a message.
  async function send(known: Partial<AccountProfile>): Promise<void> {
    const changes = profileChanges(edits, known, { locale, textSize });
    if (Object.keys(changes).length === 0) return;
    if (changes.displayName !== undefined) {
      const name = validateDisplayName(changes.displayName);
      if (!name.ok) return setMessage({ text: nameProblemText(name, t), isProblem: true });
    }
    // Kept as a function so that it can run directly or inside `host.whileMoving`.
    const patch = async () => {
      const saved = await ask('PATCH /account/profile', {}, { body: changes, ...OPTIONS });
      announceSlugRenames(saved?.workspaceSlugRenames);
      return saved;
    };
    // A new name gives the person's pages another address.
    const saved = await (changes.displayName === undefined ? patch() : host.whileMoving(patch));
    // Later parts win: known `Ada`, sent `Maja` and an answer without a name give `Maja`, while a
    // name in the answer would replace both. `edits` stays untouched, so what was typed during the
    // save isn't lost.
    const next = { ...known, ...changes, ...saved };
    setProfile(next);
    if (changes.countryCode !== undefined) keepCountry(changes.countryCode ?? '');
    setMessage({ text: t('settings.saved'), isProblem: false });
    if (changes.displayName !== undefined) {
      announceDisplayName(saved?.displayName ?? changes.displayName);
      sendWindowEvent(AUTH_CHANGED_EVENT);
      // Has its own `catch`: the save has succeeded by now, and a failure here must not be shown
      // as a refused save.
      await ask('GET /workspaces', {}, OPTIONS)
        .then((list) => setHandle(personalHandleOf(list)))
        .catch((error) => log.warn('[settings] slug refresh failed', error));
    }
    // Counts from the end of the workspace request, so after a new name the message stays longer
    // than two seconds.
    timer.current = window.setTimeout(() => setMessage(null), MESSAGE_MS);
  }

  return {
    profile,
    edits,
    handle,
    loading,
    saving,
    message,
    hasUnsaved: isProfileDirty(edits, profile),
    // Merges into the latest state, so two edits before the next render don't undo each other.
    edit: (changes) => setEdits((now) => ({ ...now, ...changes })),
    async save() {
      if (saving || !profile) return;
      // The timer of the previous save would otherwise wipe the message of this one too early.
      clearTimeout(timer.current);
      setSaving(true);
      setMessage(null);
      try {
        await send(profile);
      } catch (error) {
        setMessage({ text: refusalWords(error) ?? t('settings.failedToSave'), isProblem: true });
      } finally {
        setSaving(false);
      }
    },
  };
}

/** The service's own; what the client says of a lost answer is meant for developers. */
export function refusalWords(error: unknown): string | null {
  // The cast checks nothing at run time, hence the tests below: `{ message: 'Too long' }` gives
  // its text, while a number, an empty text or no data gives null.
  const data = error instanceof ApiError ? (error.data as { message?: unknown } | null) : null;
  return typeof data?.message === 'string' && data.message ? data.message : null;
}

/**
 * An empty code removes the entry instead of storing an empty text. Storage can throw where the
 * browser blocks it, and that must not fail a save that the service has accepted.
 */
function keepCountry(code: string): void {
  try {
    if (code) localStorage.setItem(COUNTRY_KEY, code);
    else localStorage.removeItem(COUNTRY_KEY);
  } catch {
    // The account has it.
  }
}
