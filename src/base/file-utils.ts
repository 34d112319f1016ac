const VIDEO_EXTENSIONS = new Set(
  (
    'mp4 avi mkv mov wmv flv webm m4v ts mpg mpeg 3gp 3g2 f4v rm rmvb strm iso m2ts dat vob ' +
    'asf m2v trp tp'
  ).split(' '),
);
const AUDIO_EXTENSIONS = new Set(
  'mp3 aac m4a flac wav ogg opus wma ape alac aiff dsf dff amr midi mp2'.split(' '),
);
const IMAGE_EXTENSIONS = new Set('jpg jpeg png gif bmp webp svg heic'.split(' '));

const KB = 1024;
const MB = KB * 1024;
const GB = MB * 1024;

/** What follows the last dot, in lower case. A name without a dot counts whole. */
function kindKey(name: string): string {
  return name.slice(name.lastIndexOf('.') + 1).toLowerCase();
}

function isVideoFile(name: string): boolean {
  return VIDEO_EXTENSIONS.has(kindKey(name));
}

function isAudioFile(name: string): boolean {
  return AUDIO_EXTENSIONS.has(kindKey(name));
}

function isImageFile(name: string): boolean {
  return IMAGE_EXTENSIONS.has(kindKey(name));
}

/** The unit is chosen before rounding, so one byte below a megabyte reads "1024.0 KB". */
function formatFileSize(bytes: number): string {
  if (bytes < KB) return `${bytes} B`;
  if (bytes < MB) return `${(bytes / KB).toFixed(1)} KB`;
  if (bytes < GB) return `${(bytes / MB).toFixed(1)} MB`;
  return `${(bytes / GB).toFixed(1)} GB`;
}

function twoDigits(value: number): string {
  return String(value).padStart(2, '0');
}

/** 2024-03-07 */
function formatDateTimeSimple(date: Date): string {
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
}

/** 2024/03/07 09:05 */
function formatDateTimeFull(date: Date): string {
  const day = `${date.getFullYear()}/${twoDigits(date.getMonth() + 1)}/${twoDigits(date.getDate())}`;
  return `${day} ${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;
}

/** The caption under an entry of a file list: size and date, for a folder the date alone. */
function generateFileTips(
  bytes: number,
  isDirectory: boolean,
  modified: Date,
  fullDate: boolean,
  { separator = '•' }: { separator?: string } = {},
): string {
  const date = fullDate ? formatDateTimeFull(modified) : formatDateTimeSimple(modified);
  return isDirectory ? date : `${formatFileSize(bytes)} ${separator} ${date}`;
}

/** The asset name of the entry's icon; the picture view draws it. */
function getFileAssetIcon(name: string, isDirectory: boolean): string {
  if (isDirectory) return 'assets/images/icon_file_folder.png';
  if (isVideoFile(name)) return 'assets/images/icon_file_video.png';
  if (isAudioFile(name)) return 'assets/images/icon_file_audio.png';
  if (isImageFile(name)) return 'assets/images/icon_file_image.png';
  return 'assets/images/icon_file_text.png';
}

export const FileUtils = {
  isVideoFile,
  isAudioFile,
  isImageFile,
  formatFileSize,
  formatDateTimeSimple,
  formatDateTimeFull,
  generateFileTips,
  getFileAssetIcon,
};
