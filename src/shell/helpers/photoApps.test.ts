import { expect, test } from 'vitest'
import { findMacApps, type Run } from './macApps.ts'
import { findWindowsApps } from './windowsApps.ts'

test('on a Mac, Spotlight finds programs, prefers the common copy and ignores other volumes', async () => {
  const places: Record<string, string> = {
    'com.adobe.LightroomClassicCC7':
      '/Volumes/Backup/Adobe Lightroom Classic.app\n/Applications/Adobe Lightroom Classic/Adobe Lightroom Classic.app\n',
    'com.camerabits.PhotoMechanic': '/Applications/Photo Mechanic Plus.app\n/Applications/Photo Mechanic 6.app\n',
    'com.captureone.captureone16':
      '/Users/ana/Desktop/Capture One.app\n/Users/ana/Applications/Capture "One".app\n/Applications/Capture One 23.app\n',
    'com.adobe.Photoshop': '/Volumes/Backup/Adobe Photoshop.app\n',
  }
  const run: Run = async (program, args) => {
    if (program === 'mdfind') return { stdout: places[args[0]!.split('=')[1]!] ?? '', stderr: 'loading plug-ins' }
    if (program === 'defaults') return { stdout: '13.2\n', stderr: '' }
    if (args[1] === 'get version of application "Capture One 23.app"') throw new Error('damaged')
    return { stdout: `${args[1]}, 6.0\n`, stderr: '' }
  }
  expect(await findMacApps(run, '/Users/ana')).toEqual([
    {
      id: 'captureOne23',
      path: '/Users/ana/Applications/Capture "One".app',
      fileName: 'Capture "One".app',
      version: 'get version of application "Capture \\"One\\".app"',
    },
    {
      id: 'lightroomClassic',
      path: '/Applications/Adobe Lightroom Classic/Adobe Lightroom Classic.app',
      fileName: 'Adobe Lightroom Classic.app',
      version: '13.2',
    },
    expect.objectContaining({ id: 'photoMechanic', fileName: 'Photo Mechanic 6.app' }),
    expect.objectContaining({ id: 'photoMechanicPlus', fileName: 'Photo Mechanic Plus.app' }),
  ])
})

test('on Windows, programs are found in the list of installed ones', async () => {
  const entry = (name: string, version: string, location: string) =>
    `---start---\r\nname: ${name}\r\nversion: ${version}\r\nlocation: ${location}\r\n---end---\r\n`
  const output = [
    entry('', '', ''),
    entry('Adobe Lightroom Classic', '13.2', 'C:\\Program Files\\Adobe'),
    entry('Capture One 23.1', '16.1', ''),
    entry('Adobe Photoshop 2024', '25.4', 'D:\\Photoshop'),
    entry('Photo Mechanic', '6.0', ''),
  ].join('')
  const run: Run = async () => ({ stdout: output, stderr: '' })
  const found = await findWindowsApps(run, async file => !file.startsWith('D:'))
  expect(found).toEqual([
    { id: 'captureOne23', version: '16.1', path: '', fileName: '' },
    {
      id: 'lightroomClassic',
      version: '13.2',
      path: 'C:\\Program Files\\Adobe\\Adobe Lightroom Classic\\Lightroom.exe',
      fileName: 'Lightroom.exe',
    },
    { id: 'photoshop', version: '25.4', path: '', fileName: '' },
    {
      id: 'photoMechanic',
      version: '6.0',
      path: 'C:\\Program Files\\Camera Bits\\Photo Mechanic\\Photo Mechanic.exe',
      fileName: 'Photo Mechanic.exe',
    },
  ])
})
