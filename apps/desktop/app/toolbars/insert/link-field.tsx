// The address of a new link.
import type { ReactNode } from 'react';
import { useState } from 'react';
import type { Translate } from '../../core/words/translate.ts';
import { focusFirst } from '../palette/sub-panel.tsx';

/**
 * Holds the typed address in its own state and hands it on at Enter, without the spaces around it.
 * An address of nothing but spaces is not passed on and the field stays open. Escape calls
 * onClose, and keys pressed while an input method is composing are left to it.
 */
export function LinkField(props: {
  t: Translate;
  onInsert(address: string): void;
  onClose(): void;
}): ReactNode {
  const { t, onInsert, onClose } = props;
  const [address, setAddress] = useState('');
  return (
    <div className="it-panel">
      <label className="it-field">
        <span>{t('toolbar.linkAddress')}</span>
        <input
          ref={focusFirst}
          className="ds-field"
          type="text"
          inputMode="url"
          autoComplete="off"
          data-testid="toolbar-link-address"
          value={address}
          onChange={(event) => setAddress(event.target.value)}
          onKeyDown={(event) => {
            if (event.nativeEvent.isComposing) return;
            if (event.key === 'Escape') onClose();
            if (event.key !== 'Enter') return;
            event.preventDefault();
            if (address.trim()) onInsert(address.trim());
          }}
        />
      </label>
    </div>
  );
}
