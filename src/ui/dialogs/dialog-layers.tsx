import { observer } from 'mobx-react-lite';
import { Guarded } from '../guarded';
import { Place } from '../place';
import { dialogHost } from './dialog-host';
import styles from './dialogs.module.css';

/** The dialogs and loading boxes that were opened over one page. */
export const DialogLayers = observer(({ pageId }: { pageId: number }) =>
  dialogHost.layers
    .filter((layer) => layer.pageId === pageId)
    .map((layer) => (
      <div key={layer.id} className={styles.layer} role="dialog" aria-modal>
        <div
          className={styles.mask}
          data-clear={layer.isMaskClear}
          onClick={() => dialogHost.tapMask(layer)}
        />
        <div className={layer.align === 'bottom' ? styles.bottom : styles.centre}>
          <Place value={{ pageId, layerId: layer.id }}>
            <Guarded fallback={null}>{layer.view}</Guarded>
          </Place>
        </div>
      </div>
    )),
);
