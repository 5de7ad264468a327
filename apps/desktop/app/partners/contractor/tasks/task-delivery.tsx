// What a task is delivered with: links to the work, links to where it was posted, and files. Once it was sent, it is only read.
import { type ReactNode, useState } from 'react';
import { type ContractorTask, DONE_STATUSES } from '#shared/service/partners/contractors.ts';
import { FormField } from '../../../core/form/form-field.tsx';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { isNoLink, UrlListEditor, withTyped } from '../../form/url-list-editor.tsx';
import { type ChangedLinks, changeTaskDraft, forgetSent, type TaskDraft, useTaskDraft } from './task-drafts.ts';
import { saveDelivery, type TaskLinks, takeStep, taskNow } from './task-requests.ts';
import { UploadField } from './upload-field.tsx';
import { useTaskStep } from './use-task-step.ts';
import { useTaskUploads } from './use-task-uploads.ts';

export interface TaskDeliveryProps {
  task: ContractorTask;
  isReadOnly: boolean;
  onChanged(): Promise<void>;
}

export function TaskDelivery({ task, isReadOnly, onChanged }: TaskDeliveryProps): ReactNode {
  const { t } = useTranslation();
  const [isSaved, setIsSaved] = useState(false);
  const uploads = useTaskUploads(task, onChanged, t('contractor.form.tooBig'));
  const isFixed = isReadOnly || task.status === 'OPEN' || DONE_STATUSES.includes(task.status);
  const { note: _note, uploads: _uploads, ...typed } = useTaskDraft(task.id);
  const { results, posts, typedResult = '', typedPost = '' } = typed;
  const resultUrls = isFixed ? task.resultUrls : withNews(results, task.resultUrls);
  const postUrls = isFixed ? task.postUrls : withNews(posts, task.postUrls);
  const linksFor = (now: TaskLinks): TaskLinks => ({
    resultUrls: withTyped(withNews({ urls: resultUrls, seen: task.resultUrls }, now.resultUrls), typedResult),
    postUrls: withTyped(withNews({ urls: postUrls, seen: task.postUrls }, now.postUrls), typedPost),
  });

  const sending = useTaskStep(
    'deliver a task',
    async (send: (now: ContractorTask) => Promise<unknown>) => {
      if (isNoLink(typedResult) || isNoLink(typedPost)) throw new Error(t('contractor.form.noLink'));
      await send(await taskNow(task));
    },
    onChanged,
  );
  const deliver = async (send: (now: ContractorTask) => Promise<unknown>): Promise<boolean> => {
    const isDone = await sending.run(send);
    if (isDone) forgetSent(task.id, typed);
    return isDone;
  };
  const save = async (): Promise<void> => {
    const isDone = await deliver((now) => {
      const { resultUploads } = now;
      return saveDelivery(task.id, { ...linksFor(now), resultUploads });
    });
    setIsSaved(isDone);
  };
  const change = (part: TaskDraft) => changeTaskDraft(task.id, part);

  const isBusy = sending.isBusy || uploads.isBusy;
  const isAllSaved = isSaved && !isBusy && !Object.values(typed).some(Boolean);
  return (
    <>
      <div className="pk-form">
        {(!isFixed || resultUrls.length > 0) && (
          <FormField label={t('contractor.task.results')}>
            {(field) => (
              <UrlListEditor
                {...field}
                urls={resultUrls}
                onChange={(urls) => change({ results: { urls, seen: task.resultUrls } })}
                placeholder={t('contractor.task.resultsPlaceholder')}
                addLabel={t('contractor.form.addLink')}
                disabled={isFixed}
                typed={typedResult}
                onTyped={(text) => change({ typedResult: text })}
              />
            )}
          </FormField>
        )}
        {(!isFixed || postUrls.length > 0) && (
          <FormField label={t('contractor.task.posts')}>
            {(field) => (
              <UrlListEditor
                {...field}
                urls={postUrls}
                onChange={(urls) => change({ posts: { urls, seen: task.postUrls } })}
                placeholder={t('contractor.task.postsPlaceholder')}
                addLabel={t('contractor.form.addLink')}
                disabled={isFixed}
                typed={typedPost}
                onTyped={(text) => change({ typedPost: text })}
              />
            )}
          </FormField>
        )}
        <UploadField uploads={uploads} isFixed={isFixed} />
      </div>
      {sending.failure && (
        <p role="alert" className="pk-failure">
          {sending.failure}
        </p>
      )}
      {!isFixed && (
        <div className="ct-acts">
          <Button
            look="primary"
            busy={isBusy}
            onClick={() => void deliver((now) => takeStep(task.id, 'done', linksFor(now)))}
          >
            {t('contractor.task.send')}
          </Button>
          <Button look="outline" busy={isBusy} onClick={() => void save()}>
            {t('contractor.task.save')}
          </Button>
          {isAllSaved && <span role="status">{t('contractor.task.saved')}</span>}
        </div>
      )}
    </>
  );
}

/** The list as it was changed here, with what has come since. One that nobody has changed is as it is `now`. */
function withNews(changed: ChangedLinks | undefined, now: readonly string[]): readonly string[] {
  if (!changed) return now;
  const { urls, seen } = changed;
  return [...urls, ...now.filter((url) => !seen.includes(url) && !urls.includes(url))];
}
