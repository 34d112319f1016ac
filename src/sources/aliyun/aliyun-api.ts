import type { Operations, Service } from '../../base/http/operation';
import {
  lenientList,
  list,
  objectOrNothing,
  type RecordOf,
  record,
  text,
  truncated,
} from '../../base/json-readers';

/** The Aliyun drive's API, as far as its answers are used. Errors come with an error status. */

/** Travels as it is: the drive takes no null for what is left out. */
const body = <Value extends object>() => ({ write: (value: Value): unknown => value });

interface FilePlace {
  readonly drive_id: string;
  readonly file_id: string;
}
interface FolderPage {
  readonly drive_id: string;
  readonly parent_file_id: string;
  readonly limit: number;
  readonly order_by: string;
  readonly order_direction: 'ASC' | 'DESC';
  /** `next_marker` of the page before. */
  readonly marker?: string;
}

const aliyunFileItem = record({
  file_id: text,
  parent_file_id: text,
  name: text,
  /** "folder" or "file". */
  type: text,
  /** "video", "audio", "image" … */
  category: text,
  file_extension: text,
  /** In bytes. */
  size: truncated,
  created_at: text,
  updated_at: text,
});
export type AliyunFileItem = RecordOf<typeof aliyunFileItem>;

/** Only a finished task has an address. */
const previewTask = record({
  url: text,
  template_id: text,
  template_width: truncated,
  template_height: truncated,
});

export const operations = {
  getUserInfo: {
    method: 'POST',
    repeatable: true,
    path: '/adrive/v1.0/user/getDriveInfo',
    answer: record({ user_id: text, name: text, default_drive_id: text }),
  },
  getFileList: {
    method: 'POST',
    repeatable: true,
    path: '/adrive/v1.0/openFile/list',
    body: body<FolderPage>(),
    answer: record({ items: list(aliyunFileItem), next_marker: text }),
  },
  getFileDetail: {
    method: 'POST',
    repeatable: true,
    path: '/adrive/v1.0/openFile/get',
    body: body<FilePlace>(),
    answer: aliyunFileItem,
  },
  getDownloadUrl: {
    method: 'POST',
    repeatable: true,
    path: '/adrive/v1.0/openFile/getDownloadUrl',
    body: body<FilePlace & { expire_sec: number }>(),
    answer: record({ url: text, size: truncated }),
  },
  getVideoPreviewPlayInfo: {
    method: 'POST',
    repeatable: true,
    path: '/adrive/v1.0/openFile/getVideoPreviewPlayInfo',
    body: body<FilePlace & { category: 'live_transcoding'; url_expire_sec: number }>(),
    answer: record({
      video_preview_play_info: objectOrNothing(
        record({ live_transcoding_task_list: lenientList(previewTask) }),
      ),
    }),
  },
} as const satisfies Operations;

export type AliyunApiService = Service<typeof operations>;
