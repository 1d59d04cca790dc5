/*
 * Holds the wording of the settings screens in one table, which the views read by key.
 */
import { textTable } from '#core/text_table.ts';

/**
 * A name in braces is a placeholder for fillText and must match the key passed there: newVersion
 * with version 1.1.0 becomes 发现新版本 v1.1.0. versionPrefix has none, because the badge joins it with
 * the version directly. The tests look up several of these texts literally, so both have to change
 * together.
 */
export const texts = textTable({
  settings: '设置',
  accountSection: '账号',
  playbackSection: '播放',
  aboutSection: '关于',
  privacy: '隐私',
  closeAccount: '注销账号',
  playback: '播放设置',
  checkUpdate: '检查更新',
  help: '帮助中心',
  versionPrefix: 'v',
  newerVersion: '有新版本',

  newVersion: '发现新版本 v{version}',
  newestVersion: '已经是最新版本',
  later: '以后再说',
  understood: '知道了',
  update: '去更新',
  noUpdateLink: '暂时没有下载地址，请稍后再试',

  signOut: '退出登录',
  signOutQuestion: '要退出登录吗？',

  blockedUsers: '黑名单',

  autoplayOnWifi: '连接 Wi-Fi 时自动播放视频',
  pictureInPicture: '离开廊灯时小窗播放',
  noPictureInPicture: '这台设备不支持小窗播放',

  noticeTitle: '注销之前，请先了解',
  contentHeading: '账号里的内容会消失',
  contentText: '注销完成后，你的资料、作品、关注、粉丝和聊天记录都无法恢复。',
  coinsHeading: '金币和装扮会清空',
  coinsText: '剩余的金币、收到的礼物和已购买的装扮不能再使用，也不能退款。',
  returnHeading: '注销完成之前可以反悔',
  returnText: '用原来的方式重新登录，并选择继续登录，注销就会取消。',
  noticeEnd: '如果已经想好了，请继续下一步',

  consequences: '注销后，你将失去',
  lostProfile: '个人资料和发布的作品',
  lostPeople: '关注、粉丝和聊天记录',
  lostCoins: '金币、礼物和装扮',
  lostOnDevice: '这台设备上的聊天记录和记住的密码',
  remember: '请注意',
  rememberText: '提交后会立即在所有设备上退出登录。注销完成之前，重新登录可以取消注销。',
  closed: '注销申请已提交',

  consentStart: '我已阅读并同意',
  accountTerms: '《注销须知》',
  consentFull: '我已了解以上内容，确认注销账号',
  confirm: '确认',
  termsFailed: '注销须知暂时打不开，请稍后再试',
});
