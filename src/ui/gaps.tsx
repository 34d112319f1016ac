/*
 * Two ready-made elements, one lying across the full width, one standing 12 pixels high.
 */
import type { CSSProperties } from 'react';

const line: CSSProperties = { height: 1, background: 'rgb(0 0 0 / 10%)' };
/**
 * Without `flex: none` a crowded row could squeeze its single pixel away.
 */
const upright: CSSProperties = { flex: 'none', width: 1, height: 12, background: '#ffffff' };

/** Thin lines between things. */
export const Gaps = {
  line: <div style={line} />,
  H_line: <div style={upright} />,
};
