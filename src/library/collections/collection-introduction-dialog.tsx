/*
 * Shows a card that explains collections and closes it on a tap of its button.
 */
import { dialogHost } from '../../ui/dialogs/dialog-host';
import { GradientButton } from '../../ui/gradient-button';
import styles from './collection-introduction-dialog.module.css';

/** Says what collections are for. */
export function showCollectionIntroductionDialog(): void {
  // The view is built before show has returned, so it gets an arrow that reads close at the tap.
  // Passing close itself would throw, as the constant has no value yet.
  const close = dialogHost.show({ view: <CollectionIntroductionDialog close={() => close()} /> });
}

const CollectionIntroductionDialog = ({ close }: { close: () => void }) => (
  <div className={styles.card}>
    <h2>合集简介</h2>
    <p>
      您可以随心所欲创建专属合集,把喜欢的电影、剧集等影视内容统一添加进去,打造独一无二的私人影视收藏。
    </p>
    <p>
      家里有孩子或学习有需求?手机端一键远程开启<b>"少儿模式"</b>
      ,维莫拉TV端就会自动筛选内容,只显示<b>"少儿影视库"</b>
      的资源。孩子能放心看合适的内容,学习时也能专注对应资源,不用在海量影视里翻找。
    </p>
    <GradientButton width="100%" height={44} onClick={close}>
      我已知晓
    </GradientButton>
  </div>
);
