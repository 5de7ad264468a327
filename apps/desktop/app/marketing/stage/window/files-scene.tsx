// The person's files, into which one of their own is brought.
import { FileSpreadsheet, FileText, FolderOpen, Plus, Upload } from 'lucide-react';
import type { ReactNode } from 'react';
import type { Translate } from '../../../core/words/translate.ts';
import type { StageDemo, StageState } from '../steps.ts';
import { useStageUi } from '../view/stage-ui.ts';
import { Rail, TopBar } from './bars.tsx';

/** What the person has made before. */
const PAGES = ['Supply contract', 'Our team evening', 'Coffee machine: safety'];

/**
 * `demo` serves only to name the file in the picker, which is read from the demo's steps and not
 * from `st.files`. Everything else that changes here comes from `st`.
 */
interface FilesSceneProps {
  t: Translate;
  st: StageState;
  demo: StageDemo;
}

export function FilesScene({ t, st, demo }: FilesSceneProps): ReactNode {
  const { s } = useStageUi();
  // Files brought in stand above the fixed pages. While `upload` is 'uploading' they are all
  // marked busy, since that value does not say which one is on its way. Their names serve as keys
  // and so must differ.
  return (
    <>
      <TopBar t={t} crumbs={[t('nav.files')]} />
      <Rail t={t} place="files" />
      <div className="stg-room">
        <h3>{t('nav.files')}</h3>
        {st.files.map((file) => (
          <p key={file} className="stg-file" data-busy={st.upload === 'uploading' || undefined}>
            <FileSpreadsheet size={24} strokeWidth={1.6} aria-hidden="true" />
            {file}
          </p>
        ))}
        {PAGES.map((page) => (
          <p key={page} className="stg-file">
            <FileText size={24} strokeWidth={1.6} aria-hidden="true" />
            {s(page)}
          </p>
        ))}
      </div>
      {st.menu === 'create' && (
        <div className="stg-menu stg-create-menu">
          <span>
            <Plus size={19} aria-hidden="true" />
            {t('overlay.newPage')}
          </span>
          <span data-at="menu-upload" data-active={st.hi === 'upload' || undefined}>
            <Upload size={19} aria-hidden="true" />
            {t('drive.uploadFiles')}
          </span>
        </div>
      )}
      <UploadDialog t={t} st={st} file={fileOf(demo)} />
      {st.upload === 'done' && <p className="stg-notice">{t('upload.doneOne')}</p>}
    </>
  );
}

/**
 * Shows at most one dialog, chosen by `upload`: 'sheet' asks for files, 'picker' offers the demo's
 * file and 'confirm' shows the folder. The `data-at` targets exist only while their dialog is
 * drawn, so a step that points at 'pick-open' needs `upload` to be 'picker' in the same state;
 * otherwise the pointer stays where it was.
 */
function UploadDialog({ t, st, file }: { t: Translate; st: StageState; file: string }): ReactNode {
  if (st.upload === 'sheet') {
    return (
      <Sheet title={t('drive.uploadFiles')}>
        <p className="stg-drop">{t('upload.dropHere')}</p>
        <span className="stg-button" data-at="up-choose">
          {t('upload.chooseFiles')}
        </span>
      </Sheet>
    );
  }
  if (st.upload === 'picker') {
    return (
      <Sheet title={t('upload.chooseFiles')}>
        <p className="stg-file" data-at="pick-file" data-on={st.picked || undefined}>
          <FileSpreadsheet size={24} strokeWidth={1.6} aria-hidden="true" />
          {file}
        </p>
        <span className="stg-button" data-at="pick-open">
          {t('upload.goOn')}
        </span>
      </Sheet>
    );
  }
  // The remaining values draw no dialog. FilesScene shows 'uploading' on the file rows and 'done'
  // as a notice.
  if (st.upload !== 'confirm') return null;
  return (
    <Sheet title={t('upload.chooseTitle')}>
      <p className="stg-file" data-on>
        <FolderOpen size={24} strokeWidth={1.6} aria-hidden="true" />
        {t('overlay.myDriveRoot')}
      </p>
      <span className="stg-button" data-at="up-go">
        {t('upload.goOn')}
      </span>
    </Sheet>
  );
}

/**
 * Gives the upload steps one veil and box, so that only the content changes from step to step. The
 * editor's signing dialog uses the same class names, so a change to their styles reaches both.
 */
function Sheet({ title, children }: { title: string; children: ReactNode }): ReactNode {
  return (
    <div className="stg-veil">
      <div className="stg-dialog">
        <b>{title}</b>
        {children}
      </div>
    </div>
  );
}

/** The one that the demo brings. */
function fileOf({ steps }: StageDemo): string {
  // Takes the first file in step order: steps with none, then 'a.csv', then 'b.csv' give 'a.csv'.
  // If no step has a file the result is empty, and the picker's row shows its icon alone.
  return steps.flatMap(({ files }) => files ?? [])[0] ?? '';
}
