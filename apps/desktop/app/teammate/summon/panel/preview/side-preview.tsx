// The chosen file beside the list.
import { ExternalLink, FolderOpen } from 'lucide-react';
import type { ReactNode } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import type { Translate } from '../../../../core/words/translate.ts';
import { Marked } from '../../words/marked.tsx';
import { useOwnFace } from './own-face.ts';

export interface SidePreviewProps {
  t: Translate;
  mine: MineHost | undefined;
  row: FindRow;
  /** Its words are marked in the text. */
  ask: string;
  onOpen(): void;
  /** Absent where a folder can't be shown. */
  onReveal?: () => void;
}

export function SidePreview({ t, mine, row, ask, onOpen, onReveal }: SidePreviewProps): ReactNode {
  // Undefined again as soon as another file is chosen, so the old picture doesn't stand above the
  // new name.
  const face = useOwnFace(mine, row);
  // Drawn lines win. The snippet steps in only when the face has come with neither lines nor
  // picture; while it is on its way there is no text at all. An empty snippet counts as none, and
  // then the words for "no preview" show.
  const lines = face?.lines ?? (face && !face.url && row.snippet ? [row.snippet] : undefined);
  // The busy mark is true or undefined, not false: React would write false out as
  // data-busy="false", which a [data-busy] selector still matches.
  return (
    <aside className="sm-preview" aria-label={row.name} data-testid="summon-preview">
      <div className="sm-face" data-busy={face === undefined || undefined}>
        {face?.url && <img src={face.url} alt="" />}
        {lines && (
          <pre dir="auto">
            <Marked line={lines.join('\n')} ask={ask} />
          </pre>
        )}
        {face && !face.url && !lines && <p>{t('teammate.w3.summon.preview.none')}</p>}
      </div>
      <strong dir="auto">{row.name}</strong>
      <small>
        <bdi>{row.folder}</bdi>
      </small>
      <div className="sm-preview-acts">
        <Button look="primary" onClick={onOpen}>
          <ExternalLink size={16} aria-hidden="true" />
          {t('teammate.w3.summon.menu.open')}
        </Button>
        {onReveal && (
          <Button onClick={onReveal}>
            <FolderOpen size={16} aria-hidden="true" />
            {t('teammate.w3.summon.reveal')}
          </Button>
        )}
      </div>
    </aside>
  );
}
