import { KeptValue } from '../../app/kept-value';

const taskIds = new KeptValue<readonly string[]>('music_scraper_tasks', []);

/** Rows of scan tasks do not say what was looked for. These looked for music, all others for films. */
export const MusicTasks = {
  remember: (taskId: string) => taskIds.change((known) => [...new Set([...known, taskId])]),
  includes: async (taskId: string) => (await taskIds.get()).includes(taskId),
  forgetAll: () => taskIds.clear(),
};
