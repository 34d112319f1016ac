/** Any icon of the set, by its name there: `~icons/ic/round-add`. */
declare module '~icons/ic/*' {
  const icon: import('./svg-icon').SvgIcon;
  export default icon;
}
