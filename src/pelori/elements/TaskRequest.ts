import { askStation } from '#core/interop/askStation.ts';
import type { PointParamViewModel } from './PointParamViewModel.ts';
import { readMember } from './shownParameter.ts';

interface Task {
  /** Number of the server's task. */
  lrn: number;
  param1?: number;
  param2?: number;
  param3?: number;
  param4?: number;
  /** Its value is the task's text. */
  path?: PointParamViewModel;
}

/** Asks the station to run a server task when its element is clicked. */
export class TaskRequest {
  static init(element: Element, valueAccessor: () => Task): void {
    const task = valueAccessor();
    if (task.lrn == null) throw new Error('lrn property for kyvTaskRequest binding is required');
    element.addEventListener('click', (event) => TaskRequest.onClick(task, event));
  }

  static onClick({ lrn, param1 = 0, param2 = 0, param3 = 0, param4 = 0, path }: Task, event: Event): void {
    event.preventDefault();
    const text = (path && readMember(path.source, 'value')) ?? '';
    askStation('RequestTask', (station) => station.requestTask(lrn, param1, param2, param3, param4, text));
  }
}
