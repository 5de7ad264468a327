// The linked values and translation pairs of the open page: where each stands, and the way to part them again.
import { Unlink } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { toEditorFrame } from '../../editor/frame/frame-target.ts';
import { type LinkedGroup, type LinkedPlace, useLinkedGroups } from './linked-groups.ts';
import type { LinkedLook } from './linked-look.ts';

/**
 * Renders one list entry for each group and, inside it, one button for each place. It changes
 * nothing in the page itself: revealing and unlinking go out as messages to the editor frame, and
 * the switch in the heading calls the toggle that came in with the look.
 */
export function LinkedRows(props: {
  look: LinkedLook;
  readPage(): Document | null;
  /**
   * Called after the reveal message has gone out, so the owner can make way for the page.
   */
  onReveal(): void;
}): ReactNode {
  const { look, readPage, onReveal } = props;
  const { t } = useTranslation();
  const groups = useLinkedGroups(readPage, look.on);
  const reveal = ({ ids, kind }: LinkedGroup, { index, pairId }: LinkedPlace) => {
    // A pair is found by the pair id of the place that was clicked. A value is found by the first
    // id of its group together with the index of the place, so that index must still count the
    // places as the page has them.
    toEditorFrame('linked:reveal', kind === 'pairs' ? { pairId } : { id: ids[0], index });
    onReveal();
  };
  // The message names both lists, and the one that doesn't apply is empty. It carries all ids of
  // the group, so one click parts the whole group and not a single place.
  const unlink = ({ ids, kind }: LinkedGroup) =>
    toEditorFrame('linked:unlink', kind === 'pairs' ? { vars: [], pairs: ids } : { vars: ids, pairs: [] });
  return (
    <div className="pi-group">
      <h3>
        {t('pageIntel.group.linked')}
        <Button onClick={look.toggle}>{t(look.on ? 'pageIntel.linked.hide' : 'pageIntel.linked.show')}</Button>
      </h3>
      {look.hiddenNotice && (
        <p className="pi-notice" role="status">
          {t('pageIntel.linked.hidden')}
        </p>
      )}
      <ul>
        {groups.map((group) => (
          <li key={group.ids[0]} className="pi-linked">
            <div className="pi-linked-name">
              <strong>{group.kind === 'pairs' ? t('pageIntel.linked.pairs') : group.label}</strong>
              <span>{group.kind === 'pairs' ? group.langs.join(' – ') : group.value}</span>
              <IconButton label={t('pageIntel.linked.unlink')} onClick={() => unlink(group)}>
                <Unlink size={14} aria-hidden="true" />
              </IconButton>
            </div>
            {group.places.map((place) => (
              <button key={place.index} type="button" className="pi-place" onClick={() => reveal(group, place)}>
                {place.before}
                <b>{place.text}</b>
                {place.after}
              </button>
            ))}
          </li>
        ))}
      </ul>
    </div>
  );
}
