// Finds students by their names, a moment after the last key.
import { Search } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';

const WAIT_MS = 200;

export function SearchField({ onSearch }: { onSearch(words: string): void }): ReactNode {
  const { t } = useTranslation();
  const [typed, setTyped] = useState('');
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Clears the wait when the field goes away, so that onSearch isn't called for a list that has
  // been left.
  useEffect(() => () => clearTimeout(timer.current), []);
  return (
    <label className="gr-search">
      <Search size={16} aria-hidden="true" />
      <input
        className="ds-field"
        type="search"
        value={typed}
        aria-label={t('grading.search')}
        placeholder={t('grading.search')}
        onChange={({ target }) => {
          setTyped(target.value);
          // Each change restarts the wait: keys at 0, 100 and 250 ms lead to one search, at about
          // 450 ms. The field keeps its spaces as typed, only the words handed on are trimmed.
          clearTimeout(timer.current);
          timer.current = setTimeout(() => onSearch(target.value.trim()), WAIT_MS);
        }}
      />
    </label>
  );
}
