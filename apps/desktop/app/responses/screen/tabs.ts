// The tabs of the responses screen, in their order. One that isn't offered isn't drawn. Their names are the texts
// "publish.tab.ID", and the address holds the ID.
import type { ComponentType } from 'react';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import type { ResponsesReading, ScopeFacts } from './reading.ts';

export interface ResponsesTab {
  id: 'answers' | 'insights' | 'results' | 'gradebook' | 'analysis';
  isOffered(facts: ScopeFacts): boolean;
  Screen: ComponentType<{ reading: ResponsesReading }>;
}

export const RESPONSES_TABS: readonly ResponsesTab[] = [
  {
    id: 'answers',
    isOffered: ({ hasPlainForms }) => hasPlainForms,
    Screen: lazyNamed(() => import('../table/answers-tab.tsx'), 'AnswersTab'),
  },
  {
    id: 'insights',
    isOffered: ({ forms }) => forms.length > 0,
    Screen: lazyNamed(() => import('../insights/insights-tab.tsx'), 'InsightsTab'),
  },
  {
    id: 'results',
    isOffered: ({ hasQuizzes }) => hasQuizzes,
    Screen: lazyNamed(() => import('../reports/results-tab.tsx'), 'ResultsTab'),
  },
  {
    id: 'gradebook',
    isOffered: ({ hasQuizzes, gradebookEnabled, isLocal }) => hasQuizzes && (gradebookEnabled || isLocal),
    Screen: lazyNamed(() => import('../grading/gradebook-tab.tsx'), 'GradebookTab'),
  },
  {
    id: 'analysis',
    isOffered: ({ forms, isLocal }) => forms.length > 0 && !isLocal,
    Screen: lazyNamed(() => import('../analysis/analysis-tab.tsx'), 'AnalysisTab'),
  },
];
