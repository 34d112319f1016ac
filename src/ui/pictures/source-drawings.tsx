/*
 * Maps asset paths to the drawings of file sources and of a few actions around them. Most sources
 * are made by one helper from a label and a hue, so a new one needs an outline in letterOutlines
 * and an entry here. The parts are bare SVG shapes for a grid of 24 by 24.
 */
import type { ReactNode } from 'react';
import EditIcon from '~icons/ic/outline-edit';
import AddToLibraryIcon from '~icons/ic/outline-library-add';
import LeaveIcon from '~icons/ic/round-logout';
import { letterOutlines } from './letter-outlines';

/** A source is a plain badge with its letters; each kind has a colour of its own. */
function badge(letters: keyof typeof letterOutlines, hue: number): ReactNode {
  // Lightness and chroma stay fixed and only the hue turns, which keeps the badges alike in
  // strength under their white letters: 255 gives oklch(0.63 0.14 255). The letters are paths, so
  // they do not depend on a font. The order matters: ground, sheen, letters.
  return (
    <>
      <rect
        x="1"
        y="1"
        width="22"
        height="22"
        rx="6.5"
        style={{ fill: `oklch(0.63 0.14 ${hue})` }}
      />
      <path
        d="M1 12.5C8 13 16 10 23 4.500V7.500A6.5 6.5 0 0 0 16.5 1h-9A6.5 6.5 0 0 0 1 7.500z"
        fill="#fff"
        fillOpacity=".14"
      />
      <path d={letterOutlines[letters]} fill="#fff" />
    </>
  );
}

/**
 * The icons and the folder with the tick name no colour and take it from around them; the badges
 * bring their own.
 */
export const sourceDrawings: Record<string, ReactNode> = {
  'assets/images/icon_folder.png': (
    <>
      <rect x="1" y="1" width="22" height="22" rx="6.5" fill="#FF7A3D" />
      <path
        d="M5.5 9A1.8 1.8 0 0 1 7.3 7.200h2.600l1.7 1.800h5.100a1.8 1.8 0 0 1 1.8 1.800v4.700a1.8 1.8 0 0 1-1.8 1.800H7.300a1.8 1.8 0 0 1-1.8-1.800z"
        fill="#fff"
      />
    </>
  ),
  'assets/images/ic_export.png': <AddToLibraryIcon component="g" />,
  'assets/images/ic_logout.png': <LeaveIcon component="g" />,
  'assets/images/ic_edit.png': <EditIcon component="g" />,
  'assets/images/ic_folder_success.png': (
    <path d="M20 6h-8l-2-2H4c-1.100 0-2 .9-2 2v12c0 1.100.9 2 2 2h16c1.100 0 2-.9 2-2V8c0-1.100-.9-2-2-2zm0 12H4V6h5.170l2 2H20zM8.200 13l1.350-1.350L11.200 13.300l3.850-3.850L16.400 10.800l-5.200 5.200z" />
  ),
  'assets/images/icon_115.png': badge('115', 255),
  'assets/images/ic_baidu.png': badge('百', 285),
  'assets/images/ic_ali.png': badge('阿', 45),
  'assets/images/ic_123.png': badge('123', 230),
  'assets/images/ic_duck.png': badge('光', 85),
  'assets/images/icon_smb.png': badge('SMB', 195),
  'assets/images/icon_nfs.png': badge('NFS', 165),
  'assets/images/icon_webdav.png': badge('DAV', 310),
  'assets/images/icon_emby.png': badge('E', 145),
  'assets/images/ic_jellyfin.png': badge('J', 300),
  'assets/images/ic_feiniu.png': badge('飞', 15),
};
