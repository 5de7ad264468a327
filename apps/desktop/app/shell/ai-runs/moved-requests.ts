// What somebody has asked of Vyr about a page or a folder, or has begun to, goes along when that gets another name.
import { afterMove } from '#shared/files/drive-path.ts';
import { moveUnsentTexts } from '../../core/form/unsent-text.ts';
import { moveRequests } from '../../create/composer/panel-requests.ts';
import { returnedRequest } from '../../generation/page-edit/edit-run.ts';
import { moveRecords } from '../../generation/page-edit/resume-record.ts';
import { moveIntake } from '../creating/flow/intake.ts';
import { onPathMove } from '../files/path-moves.ts';
import { lastAiEditRequest } from './run-status.ts';

export function followRequests(): () => void {
  return onPathMove((from, to) => {
    moveUnsentTexts(from, to);
    moveRequests(from, to);
    moveRecords(from, to);
    moveIntake(from, to);
    lastAiEditRequest.update((request) => request && { ...request, path: afterMove(request.path, from, to) });
    returnedRequest.update(
      (request) => request && { ...request, pagePath: afterMove(request.pagePath, from, to) },
    );
  });
}
