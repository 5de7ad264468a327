// Whether the person has put the tabs and the outline away. The rail and the button that brings it back share this.
import { useSyncExternalStore } from 'react';

const KEY = 'lx_doc_rail_hidden';

let isHidden: boolean | null = null;
const hearers = new Set<() => void>();

export function useDocRailHidden(): [isHidden: boolean, setHidden: (hidden: boolean) => void] {
  return [useSyncExternalStore(subscribe, read), setHidden];
}

function setHidden(hidden: boolean): void {
  isHidden = hidden;
  try {
    if (hidden) localStorage.setItem(KEY, '1');
    else localStorage.removeItem(KEY);
  } catch {
    // It is remembered until the window closes.
  }
  for (const hear of [...hearers]) hear();
}

function read(): boolean {
  if (isHidden === null) {
    try {
      isHidden = localStorage.getItem(KEY) === '1';
    } catch {
      isHidden = false;
    }
  }
  return isHidden;
}

function subscribe(hear: () => void): () => void {
  hearers.add(hear);
  return () => hearers.delete(hear);
}
