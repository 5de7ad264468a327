// The first of the chosen photos, as their link will show them.
import { type ReactNode, useEffect, useState } from 'react';
import type { PickSource } from '../sources.ts';

const SHOWN = 5;

export function PickStrip({ sources }: { sources: readonly PickSource[] }): ReactNode {
  const [pictures, setPictures] = useState<readonly (string | null)[]>([]);
  useEffect(() => {
    let isCurrent = true;
    const drawn: string[] = [];
    const draw = async (): Promise<void> => {
      for (const [at, source] of sources.slice(0, SHOWN).entries()) {
        // Previews are drawn one after another, and one that fails becomes null, which leaves its
        // place empty.
        const jpeg = await source.preview().catch(() => null);
        // Checked before an address is created, since the cleanup has already run and would not
        // revoke it.
        if (!isCurrent) return;
        const address = jpeg && URL.createObjectURL(new Blob([jpeg], { type: 'image/jpeg' }));
        if (address) drawn.push(address);
        // Cutting at `at` drops the pictures of an earlier choice, whose addresses are revoked.
        setPictures((now) => [...now.slice(0, at), address]);
      }
    };
    void draw();
    return () => {
      isCurrent = false;
      for (const address of drawn) URL.revokeObjectURL(address);
    };
  }, [sources]);
  // With 8 photos the fifth tile says +3; with 5 or fewer there is no number.
  const more = sources.length - SHOWN;
  return (
    <div className="tt-pick-strip" aria-hidden="true">
      {sources.slice(0, SHOWN).map(({ id }, at) => (
        <span key={id}>
          {pictures[at] && <img src={pictures[at]} alt="" />}
          {at === SHOWN - 1 && more > 0 && <b>+{more}</b>}
        </span>
      ))}
    </div>
  );
}
