/**
 * The SQL that holds for a folder's own key and for all that lies below it; see `folderRange`. As
 * ranges of the key these are exact about neighbours ("Lost" does not take "Lost in Space" along) and
 * fast. Its parameters are ?1 to ?3.
 */
export const IN_FOLDER = '(path = ?1 OR (path > ?2 AND path < ?3))';

export function folderRange(folder: string): [own: string, after: string, before: string] {
  const key = folder.endsWith('/') ? folder.slice(0, -1) : folder;
  // "0" is the letter after "/".
  return [key, `${key}/`, `${key}0`];
}
