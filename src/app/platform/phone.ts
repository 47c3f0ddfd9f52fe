/** The app on phones and tablets: what the web view cannot do goes through native plugins. */
import { App } from '@capacitor/app';
import { Browser } from '@capacitor/browser';
import { Camera } from '@capacitor/camera';
import { Capacitor, registerPlugin, SystemBars, SystemBarsStyle } from '@capacitor/core';
import { Directory, Filesystem } from '@capacitor/filesystem';
import { Keyboard } from '@capacitor/keyboard';
import { LocalNotifications } from '@capacitor/local-notifications';
import { Network } from '@capacitor/network';
import { PushNotifications } from '@capacitor/push-notifications';
import { SplashScreen } from '@capacitor/splash-screen';
import { FileOpener } from '@capacitor-community/file-opener';
import { phoneBluetooth } from './bluetooth';
import { dataUrlOf, openAddress } from './browser';
import type { Photo, PhotoOptions, Platform } from './platform';

/** The Android app's own plugin: lets the user choose where a file of the cache folder is kept. */
const SaveFileDialog = registerPlugin<{
  saveFile(file: { file_name: string; mime_type: string }): Promise<unknown>;
}>('SaveFileDialogPlugin');

export function phonePlatform(browser: Platform): Platform {
  const ios = Capacitor.getPlatform() === 'ios';
  return {
    ...browser,
    kind: ios ? 'ios' : 'android',
    device: {
      ...browser.device,
      platforms: () => [...browser.device.platforms(), 'native'],
      host: () => '',
      // The app's native configuration lets it open plain sockets.
      isSecurePage: () => false,
      onPause: (callback) => void App.addListener('pause', callback),
      onResume: (callback) => void App.addListener('resume', callback),
      onBackButton: (callback) => void App.addListener('backButton', callback),
      onKeyboardHide: (callback) => void Keyboard.addListener('keyboardWillHide', callback),
      // Nobody can load the app anew, and no web view asks.
      askBeforeUnload: () => undefined,
      showPage: () => {
        void SystemBars.setStyle({ style: SystemBarsStyle.Dark });
        void SplashScreen.hide();
      },
    },
    network: {
      connectionType: async () => {
        const { connectionType } = await Network.getStatus();
        // The plugin does not tell the generation, and any of them can carry the app.
        return connectionType === 'cellular' ? '4g' : connectionType;
      },
      onChange: (callback) =>
        void Network.addListener('networkStatusChange', ({ connected }) => callback(connected)),
    },
    push: {
      available: true,
      requestPermission: async () =>
        (await PushNotifications.requestPermissions()).receive === 'granted',
      register: async (registered, failed) => {
        await PushNotifications.addListener('registration', ({ value }) => registered(value));
        await PushNotifications.addListener('registrationError', failed);
        await PushNotifications.register();
      },
    },
    notices: {
      show: (id, title, body) =>
        void LocalNotifications.schedule({ notifications: [{ id, title, body }] }),
      openChannel: async (id, name) => {
        await LocalNotifications.requestPermissions();
        // Only Android sorts notices by channels.
        if (!ios)
          await LocalNotifications.createChannel({ id, name, importance: 3, vibration: true });
      },
    },
    bluetooth: phoneBluetooth,
    camera: { takePhoto: (options) => takePhoto(options).catch(() => undefined) },
    files: {
      ...browser.files,
      offer: async (name, content) => {
        const path = name.replace(/[\\/:*?"<>]/g, '');
        const { uri } = await Filesystem.writeFile({
          path,
          data: await base64Of(content),
          directory: ios ? Directory.Documents : Directory.Cache,
        });
        if (ios) await FileOpener.open({ filePath: uri, contentType: content.type });
        else await SaveFileDialog.saveFile({ file_name: path, mime_type: content.type });
      },
    },
    links: {
      open: (url) => (/^https?:/i.test(url) ? void Browser.open({ url }) : openAddress(url)),
    },
  };
}

async function takePhoto(options: PhotoOptions = {}): Promise<Photo | undefined> {
  const { webPath } = await Camera.takePhoto({
    quality: options.quality ?? 100,
    targetWidth: options.width,
    targetHeight: options.height,
    correctOrientation: true,
  });
  if (!webPath) return undefined;
  const photo = await fetch(webPath);
  return { dataUrl: await dataUrlOf(await photo.blob()) };
}

async function base64Of(content: Blob): Promise<string> {
  const url = await dataUrlOf(content);
  return url.slice(url.indexOf(',') + 1);
}
