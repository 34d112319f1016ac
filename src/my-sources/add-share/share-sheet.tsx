import { showSheet } from '../../ui/dialogs/show-sheet';
import { AssetPicture } from '../../ui/pictures/asset-picture';
import styles from './share-sheet.module.css';

/** Lets the user choose one of a server's shares; nothing when he does not. */
export function chooseShare(shares: readonly string[]): Promise<string | undefined> {
  return showSheet<string>((close) => (
    <section className={styles.sheet}>
      <h2>选择共享文件夹</h2>
      <div className={styles.shares}>
        {shares.map((share) => (
          <button key={share} type="button" onClick={() => close(share)}>
            <AssetPicture name="assets/images/icon_file_folder.png" size={28} />
            <span>{share}</span>
          </button>
        ))}
      </div>
    </section>
  ));
}
