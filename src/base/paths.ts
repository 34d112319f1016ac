/** The part of a path after its last separator, `/` or `\`. Empty when the path ends in one. */
export function lastSegment(path: string): string {
  return path.slice(Math.max(path.lastIndexOf('/'), path.lastIndexOf('\\')) + 1);
}
