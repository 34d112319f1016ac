/*
 * Draws the feedback form: a problem type, a description, a contact, some optional pictures and a
 * button to send them. All parts share one LogManagementState, write the user's input straight
 * into it and redraw as observers when it changes. The button calls send, which leaves the upload
 * and its error messages to the state and only handles success itself, by going back to the main
 * page.
 */
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import AddPictureIcon from '~icons/ic/outline-add-photo-alternate';
import FeedbackIcon from '~icons/ic/outline-feedback';
import CloseIcon from '~icons/ic/round-close';
import { locator } from '../../app/locator';
import { appRouter } from '../../app/navigator';
import { definePage } from '../../app/page';
import { ApiRepository } from '../../backend/api-repository';
import { CurrentUser } from '../../backend/current-user';
import { VelmoraPlayer } from '../../player/velmora-player';
import { MainRoute, QZLogManagementRoute } from '../../routes/routes';
import { showAlertDialog } from '../../ui/dialogs/alert-dialog';
import { GradientButton } from '../../ui/gradient-button';
import { Page } from '../../ui/page';
import { pickPicture } from '../../ui/pictures/pick-picture';
import styles from './log-management-page.module.css';
import { feedbackTypes, LogManagementState, MOST_PICTURES } from './log-management-state';

/**
 * Used for both the field's limit and the counter below it. maxLength and the string's length
 * count the same UTF-16 units, so the two agree; an emoji can take two or more.
 */
const LONGEST = 300;

interface StateProps {
  state: LogManagementState;
}

const LogManagementView = ({ state }: StateProps) => (
  <Page title="日志反馈">
    <div className={styles.body}>
      <div className={styles.card}>
        <h2>
          <FeedbackIcon />
          日志反馈
        </h2>
        <Texts state={state} />
        <Pictures state={state} />
        <SendButton state={state} />
      </div>
    </div>
  </Page>
);

const Label = ({ children }: { children: ReactNode }) => (
  <h3>
    {children}
    <i>*</i>
  </h3>
);

/**
 * The fields are controlled: each takes its value from the state and writes every change back, so
 * the text only moves on because this observer draws again. Without observer, typing would appear
 * to do nothing.
 */
const Texts = observer(({ state }: StateProps) => (
  <>
    <Label>反馈类型</Label>
    <div role="radiogroup" aria-label="反馈类型">
      {feedbackTypes.map((type) => (
        <button
          key={type}
          type="button"
          role="radio"
          className={styles.type}
          aria-checked={type === state.type}
          onClick={() => (state.type = type)}
        >
          {type}
        </button>
      ))}
    </div>
    <Label>问题描述</Label>
    <textarea
      rows={5}
      maxLength={LONGEST}
      placeholder="请填写5-300字之间的具体问题描述"
      value={state.description}
      onChange={({ target }) => (state.description = target.value)}
    />
    <small>
      {state.description.length}/{LONGEST}
    </small>
    <Label>联系方式</Label>
    <input
      placeholder="请输入联系方式"
      value={state.contact}
      onChange={({ target }) => (state.contact = target.value)}
    />
  </>
));

/**
 * The limit on pictures is kept here, by leaving out the add button once three are attached;
 * addPicture does not count them. The address serves as the key because each picked picture gets a
 * new one, even if the same file is chosen twice.
 */
const Pictures = observer(({ state }: StateProps) => (
  <>
    <h3>上传图片（选填，最多{MOST_PICTURES}张）</h3>
    <div className={styles.pictures}>
      {state.pictures.map((picture) => (
        <div key={picture.address}>
          <img src={picture.address} alt="" />
          <button type="button" aria-label="移除图片" onClick={() => state.removePicture(picture)}>
            <CloseIcon />
          </button>
        </div>
      ))}
      {state.pictures.length < MOST_PICTURES && (
        <button type="button" className={styles.add} onClick={() => void state.addPicture()}>
          <AddPictureIcon />
          添加图片
        </button>
      )}
    </div>
  </>
));

async function send(state: LogManagementState): Promise<void> {
  // On false the state has already shown the error, so the form simply stays as it is for another
  // try.
  if (!(await state.send())) return;
  showAlertDialog('成功', '日志上传成功', () => appRouter.popUntil(MainRoute.routeName));
}

/**
 * Without a contact there is no click handler at all, so nothing can be sent. The contact starts
 * as the user's name when that is known, so the button often works from the start.
 */
const SendButton = observer(({ state }: StateProps) => (
  <GradientButton
    width="100%"
    height={46}
    isSelected={state.contact !== ''}
    onClick={state.contact === '' ? undefined : () => void send(state)}
  >
    提交反馈
  </GradientButton>
));

export const LogManagementPage = definePage(QZLogManagementRoute, {
  // The scope is handed on because the state ties the release of its picture addresses to it.
  createState: ({ scope }) =>
    new LogManagementState(
      {
        api: locator.get(ApiRepository),
        player: locator.get(VelmoraPlayer),
        user: locator.get(CurrentUser),
        pickPicture,
      },
      scope,
    ),
  view: LogManagementView,
});
