// The report of a quiz: the class at a glance, its questions and skills, and every attempt. Opening a student shows their card
// in its place.
import { type ReactNode, useEffect } from 'react';
import type { QuestionSummary, SkillSummary } from '#shared/responses/reports.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { EmptyState } from '../../core/kit/figures/figures.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { REMEDIATE_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { useOpenStudent } from '../grading/open-student.ts';
import { questionKey, Roster } from '../grading/roster.tsx';
import { StudentAttempts } from '../grading/student-attempts.tsx';
import type { ResponsesReading } from '../screen/reading.ts';
import { insightsKpis } from './kpis.ts';
import { BarRow, KpiStrip, ReportBlock, ReportSection, ScoreHistogram } from './report-kit.tsx';
import { SectionDownloads } from './section-downloads.tsx';
import { questionTone, skillTone } from './tones.ts';

export interface AssessmentReportViewProps {
  reading: ResponsesReading;
  /** Whether the card of a student is open. */
  onStudent?(isOpen: boolean): void;
}

/**
 * Goes from the reading to one of three pictures: a placeholder, an empty state or the report. An
 * open student's card is drawn beside the report, which is then hidden but stays mounted, so what
 * its parts hold in state is still there on the way back. The roster is also told that it is
 * paused.
 */
export function AssessmentReportView({ reading, onStudent }: AssessmentReportViewProps): ReactNode {
  const { t } = useTranslation();
  const { student, open, back } = useOpenStudent();
  const isCard = student !== null;
  // Runs after the first render too, so the parent hears false at the start if no card is open. A
  // callback made anew on each render of the parent would make this run each time. Like the other
  // hooks, it has to stand above the early returns, or the order of hooks would change once the
  // analytics arrive.
  useEffect(() => onStudent?.(isCard), [isCard, onStudent]);
  // No analytics means there is nothing to judge yet. Analytics without an assessment lead to the
  // empty state below instead.
  if (!reading.analytics) return <Skeleton h={320} r={10} />;
  const report = reading.analytics.assessment;
  if (!report) {
    return (
      <EmptyState art="chart" title={t('grading.emptyTitle')}>
        {t('grading.empty')}
      </EmptyState>
    );
  }
  const { overview, questions, skills } = report;
  // Builds the download control for a section's heading. The rows by question belong to the
  // students' section here, so "question-level" is asked for there and the list of questions has
  // no control of its own.
  const downloads = (section: 'overview' | 'question-level' | 'skills', name: string) => (
    <SectionDownloads reading={reading} section={section} name={name} />
  );
  return (
    <>
      {student && <StudentAttempts reading={reading} student={student} onBack={back} />}
      <div className="rk-report" hidden={isCard}>
        <ReportSection
          title={t('grading.section.overview')}
          sub={
            overview.responses === 1
              ? t('grading.attempts_one')
              : t('grading.attempts_other', { count: overview.responses })
          }
          right={downloads('overview', t('grading.section.overview'))}
        >
          <KpiStrip items={insightsKpis(report, t)} />
          <ReportBlock title={t('publish.assessScoreDist')} meta={t('grading.scoreDistMeta')}>
            <ScoreHistogram bands={overview.scoreDistribution} />
          </ReportBlock>
        </ReportSection>
        {questions.length > 0 && (
          <ReportSection title={t('grading.section.questions')} sub={t('grading.questionsMeta')}>
            <div>
              {questions.map((question, i) => (
                <QuestionBar key={questionKey(question)} question={question} i={i} />
              ))}
            </div>
          </ReportSection>
        )}
        {skills.length > 0 && (
          <ReportSection
            title={t('grading.section.skills')}
            right={downloads('skills', t('grading.section.skills'))}
          >
            <div>
              {skills.map((skill, i) => (
                <SkillBar key={skill.skill} skill={skill} i={i} reading={reading} />
              ))}
            </div>
          </ReportSection>
        )}
        <ReportSection
          title={t('grading.section.students')}
          right={downloads('question-level', t('grading.section.students'))}
        >
          <Roster reading={reading} questions={questions} isPaused={isCard} onOpenStudent={open} />
        </ReportSection>
      </div>
    </>
  );
}

function QuestionBar({ question, i }: { question: QuestionSummary; i: number }): ReactNode {
  const { t } = useTranslation();
  const { pctCorrect, topMisconception, options = [] } = question;
  // Only an exact 0 means that nothing was marked. A question whose figures leave the field out is
  // coloured by its percentage. The tone "none" also turns the value below into a dash, so that
  // unmarked work doesn't read as 0%.
  const tone = question.marked === 0 ? 'none' : questionTone(pctCorrect);
  // The commonest wrong answer may be an option's key, which says little by itself: "B" becomes
  // the label of option B. Without a matching option, the answer is shown as it came. The line
  // under the bar is left out when there is no such answer or everybody was right.
  const label = options.find(({ key }) => key === topMisconception)?.label ?? topMisconception;
  return (
    <>
      <BarRow
        i={i}
        label={`${i + 1}. ${question.question}`}
        pct={pctCorrect}
        tone={tone}
        value={tone === 'none' ? '—' : `${pctCorrect}%`}
      />
      {label && pctCorrect < 100 && (
        <p className="rk-under" dir="auto">
          {t('grading.oftenWrong', { answer: label })}
        </p>
      )}
    </>
  );
}

/** What a class hasn't understood yet can become a page that practises it. */
function SkillBar(props: { skill: SkillSummary; i: number; reading: ResponsesReading }): ReactNode {
  const { t } = useTranslation();
  const { skill, i, reading } = props;
  const { folderId } = reading.facts;
  // As with questions, only an exact 0 counts as unmarked. The band is then passed over for both
  // colour and words, and no practice is offered.
  const isMarked = skill.marked !== 0;
  const practise = () => {
    // Hands the folder, the skill and a ready prompt to whoever listens on the window; this view
    // makes no page itself. The prompt carries the percentage, so it tells how far the class has
    // come.
    sendWindowEvent(REMEDIATE_EVENT, {
      folderId,
      skillSlug: skill.skill,
      promptText: t('grading.practisePrompt', { skill: skill.skill, pct: skill.pctCorrect }),
    });
    // Closes the host only after the event has been sent.
    reading.host.onClose();
  };
  // The bar gets the percentage, while its colour and words come from the band. The button needs a
  // folder, marked answers and the band "needs-work"; if one is lacking, the bar stands alone.
  return (
    <div className="rk-skill">
      <BarRow
        i={i}
        label={skill.skill}
        pct={skill.pctCorrect}
        tone={isMarked ? skillTone(skill.band) : 'none'}
        value={isMarked ? t(`grading.band.${skill.band}`) : '—'}
      />
      {folderId && isMarked && skill.band === 'needs-work' && (
        <Button look="outline" onClick={practise}>
          {t('grading.practise')}
        </Button>
      )}
    </div>
  );
}
