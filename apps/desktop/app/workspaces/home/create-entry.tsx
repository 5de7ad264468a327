// Where something new begins: in the person's own words, or with an empty page of the kind that they need. Whoever has not
// used it yet is told what it does.
import { FileText, LayoutTemplate, Presentation, Sheet, Sparkles, Upload } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import { uploadWord } from '../../core/words/upload-word.ts';
import type { HubHost, HubMade } from './hub-host.ts';

/** Kept on this device once the entry has been used. */
export const HUB_CREATE_USED_KEY = 'lx_hub_create_used';

const ICONS = { page: FileText, deck: Presentation, sheet: Sheet, template: LayoutTemplate, upload: Upload };

export function CreateEntry({ create, make = {} }: Pick<HubHost, 'create' | 'make'>): ReactNode {
  const { t } = useTranslation();
  const [isKnown] = useState(wasUsed);
  const using = (act: () => void) => () => {
    noteUsed();
    act();
  };
  const kinds = (Object.keys(ICONS) as HubMade[]).filter((kind) => make[kind]);
  if (!create && kinds.length === 0) return null;
  return (
    <div className="hub-create">
      {create && (
        <button type="button" className="hub-ask" data-testid="hub-create" onClick={using(create)}>
          <Sparkles size={18} aria-hidden="true" />
          <span>{t('workspaceHub.create.ask')}</span>
        </button>
      )}
      {create && !isKnown && <p className="hub-hint">{t('workspaceHub.create.hint')}</p>}
      <div className="hub-kinds">
        {kinds.map((kind) => {
          const Icon = ICONS[kind];
          return (
            <button key={kind} type="button" onClick={using(make[kind]!)}>
              <Icon size={16} strokeWidth={1.8} aria-hidden="true" />
              {t(kind === 'upload' ? uploadWord('drive.uploadFiles') : `workspaceHub.create.${kind}`)}
            </button>
          );
        })}
      </div>
    </div>
  );
}

function wasUsed(): boolean {
  try {
    return localStorage.getItem(HUB_CREATE_USED_KEY) !== null;
  } catch {
    return true;
  }
}

function noteUsed(): void {
  try {
    localStorage.setItem(HUB_CREATE_USED_KEY, '1');
  } catch {
    // The hint stays.
  }
}
