// The public gallery, as staff arrange it: what it begins with, and what it holds back.
import { type ReactNode, useCallback } from 'react';
import type { ReviewAnswer } from '#shared/service/admin/gallery.ts';
import { errText } from '../../core/service/network-error.ts';
import { useAnswer } from '../../core/service/use-answer.ts';
import '../../core/staff/staff.css';
import { Segmented } from '../kit/segmented.tsx';
import { enumCodec, useUrlState } from '../requests/url-state.ts';
import { CuratedPanel } from './curated.tsx';
import './gallery.css';
import { api } from './gallery-api.ts';
import { ReviewPanel } from './review.tsx';

const TABS = ['curated', 'review'] as const;
const tabCodec = enumCodec(TABS, 'curated');

export function SysAdminGallery(): ReactNode {
  // The tab is kept in the address under "tab", so a reload opens the same one.
  const [tab, setTab] = useUrlState('tab', tabCodec);
  // Asked whichever tab is open, because the number on the Review tab comes from it. Until the
  // answer is there the count is undefined.
  const review = useAnswer(
    'gallery review',
    'review',
    (signal) => api<ReviewAnswer>('/review', { signal }),
    (failure) => errText(failure, 'No answer'),
  );
  // Taken out by itself so that the callback below depends on this function alone, and not on the
  // whole result with its changing answer.
  const { again } = review;
  // Passed to the review panel as onChanged, so that a decision there can renew the number on the
  // tab.
  const countAnew = useCallback(() => void again(), [again]);
  return (
    <div className="pst-section">
      <header>
        <h1>Gallery</h1>
      </header>
      <Segmented
        label="Gallery"
        value={tab}
        options={[
          { id: 'curated', label: 'Curated' },
          { id: 'review', label: 'Review', count: review.answer?.counts.HELD, tone: 'warn' },
        ]}
        onChange={setTab}
      />
      {tab === 'curated' ? <CuratedPanel /> : <ReviewPanel onChanged={countAnew} />}
    </div>
  );
}
