import { observer } from 'mobx-react-lite';
import { Guarded } from '../guarded';
import { Place } from '../place';
import { dialogHost, type Layer } from './dialog-host';
import styles from './dialogs.module.css';

/** The second tap of two belongs to what has opened the dialog, in milliseconds. */
const DOUBLE_TAP = 300;

function tapMask(layer: Layer): void {
  if (performance.now() - layer.openedAt > DOUBLE_TAP) dialogHost.tapMask(layer);
}

/** The dialogs and loading boxes that were opened over one page. */
export const DialogLayers = observer(({ pageId }: { pageId: number }) =>
  dialogHost.layers
    .filter((layer) => layer.pageId === pageId)
    .map((layer) => (
      <div
        key={layer.id}
        className={styles.layer}
        data-late={layer.appearsLate}
        role="dialog"
        aria-modal
      >
        <div
          className={styles.mask}
          data-clear={layer.isMaskClear}
          onClick={() => tapMask(layer)}
        />
        <div className={layer.align === 'bottom' ? styles.bottom : styles.centre}>
          <Place value={{ pageId, layerId: layer.id }}>
            <Guarded fallback={null}>{layer.view}</Guarded>
          </Place>
        </div>
      </div>
    )),
);
