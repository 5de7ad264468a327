// The permissions, a row each, with what there is to do about it.
import { Bell, Folders, HardDrive, Images, Key } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import { Tick } from '../pictures/halfway.tsx';
import { isOn, type PermId, type PermissionRow } from '../steps/allow/permissions.ts';
import type { PermissionWalk } from '../steps/allow/use-permission-walk.ts';

export interface PermissionRowsProps {
  t: Translate;
  rows: readonly PermissionRow[];
  walk: PermissionWalk;
  /** The key that shows the search, as it stands on the keyboard. */
  keyCap: string;
}

/**
 * Both texts of a row get `key`, so whichever of them names the search key shows the cap of this
 * person's keyboard. A row whose `need` is 'extra' has the word for optional put after its title.
 */
export function PermissionRows({ t, rows, walk, keyCap }: PermissionRowsProps): ReactNode {
  return (
    <ul className="tmo-rows" aria-label={t('tmo.perm2.title')}>
      {rows.map(({ id, titleKey, whyKey, need }) => (
        <li key={id} className="tmo-count">
          <PermIcon id={id} />
          <span className="tmo-row-text">
            <span>
              {t(titleKey, { key: keyCap })}
              {need === 'extra' && ` · ${t('tmo.perm2.optional')}`}
            </span>
            <small>{t(whyKey, { key: keyCap })}</small>
          </span>
          <RowEnd t={t} id={id} walk={walk} />
        </li>
      ))}
    </ul>
  );
}

/**
 * Keyed by permission id. An id that isn't listed, such as 'folder-desktop', gets the folder
 * picture in PermIcon, so a new permission that isn't a folder needs an entry here or it will pass
 * for one.
 */
const ICONS = { photos: Images, 'input-monitoring': Key, 'full-disk': HardDrive, 'notify-alerts': Bell };

export function PermIcon({ id, size = 18 }: { id: PermId; size?: number }): ReactNode {
  const Icon = id in ICONS ? ICONS[id as keyof typeof ICONS] : Folders;
  return <Icon size={size} aria-hidden="true" />;
}

/**
 * The order of the checks matters: what the system reports comes before where the walk stands. A
 * row that was just turned on shows its tick even if its phase still says 'waiting', and one that
 * needs a restart offers that rather than another ask.
 */
export function RowEnd({ t, id, walk }: { t: Translate; id: PermId; walk: PermissionWalk }): ReactNode {
  const { state, phase, walked, walking, ask, skip, restart } = walk;
  // Undefined as long as the walk has no `state`, or when the system says nothing of this id.
  const status = state?.statuses[id];
  if (isOn(status)) {
    return (
      <span role="img" aria-label={t('tmo.perm2.on')}>
        <Tick />
      </span>
    );
  }
  if (status === 'needs-restart') return <Button onClick={restart}>{t('tmo.perm2.restart')}</Button>;
  if (phase[id] === 'waiting') {
    return (
      <>
        <small role="status">{t('tmo.perm2.waiting')}</small>
        <Button onClick={skip}>{t('tmo.perm2.skip')}</Button>
      </>
    );
  }
  if (phase[id] === 'asking') return <small role="status">{t('tmo.perm2.asking')}</small>;
  // Until the walk has been through, a row that nobody has passed over stays bare, so that its
  // button doesn't compete with the walk. A 'passed' row gets the button at once, though disabled
  // while `walking`.
  if (!walked && phase[id] !== 'passed') return null;
  return (
    <Button look="outline" disabled={walking} onClick={() => void ask(id)}>
      {t('tmo.perm2.turnOn')}
    </Button>
  );
}
